/*
 * Chooses by the tile's options between an editor for a document version and one for a plain
 * content area, and hands it over only once its arrangement has been loaded.
 */
import { blank } from '../../lib/data';
import { entityOf, type EntityName } from '../../lib/entity';
import { loadLateDefinitions, screens } from '../../lib/shell';
import { PageEditor } from './editor';
import './page-editor.css';
import { VersionEditor, type EditedVersion } from './version-editor';

/** The development server's stand-in for the operator's page editor. Its page says which content area is being edited. */
export default screens({
  needs: { loadLateDefinitions },
  routes: {
    '': async ({ tile: { options } }) => {
      const { owner, version } = options as { owner?: { entity: EntityName; id: number }; version?: EditedVersion };
      // Assigned each time the route runs, so that without an owner nothing stays behind from an
      // earlier one.
      window.VESKA.hasQuestionEntity = owner && blank.record(entityOf(owner.entity), { id: owner.id });
      if (version) return new VersionEditor({ area: Number(options.area), ...version }).load();
      const editor = new PageEditor({ area: Number(options.area), isLayout: Boolean(options.isLayout) });
      await editor.arrangement.load();
      return editor;
    },
  },
});
