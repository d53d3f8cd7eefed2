import { loadLateDefinitions, screens } from '../../lib/shell';
import { PageEditor } from './editor';
import './page-editor.css';

/** The development server's stand-in for the operator's page editor. Its page says which content area is being edited. */
export default screens({
  needs: { loadLateDefinitions },
  routes: {
    '': async ({ tile: { options } }) => {
      const editor = new PageEditor({ area: Number(options.area), isLayout: Boolean(options.isLayout) });
      await editor.arrangement.load();
      return editor;
    },
  },
});
