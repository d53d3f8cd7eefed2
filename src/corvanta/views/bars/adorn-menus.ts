import { showBars } from '../../../lib/shell';
import type { AnyView } from '../../../lib/views';
import { shared } from '../../state';
import { logoSource } from '../marks';
import { StreamActionCollectionView, tabEntries, type TabEntry } from './tab-bar';
import { CorvantaStudentStreamTileTopMenu1View, type TitleBarOptions } from './title-bar';

/**
 * The two bars of a resident's screen:
 *
 *     private readonly menus = adornMenus(this, { title: 'Home' });
 *     override onShow() { this.menus.renderAdornMenus(); }
 */
export function adornMenus(screen: AnyView, titleBarOptions: TitleBarOptions) {
  const entries = tabEntries();
  let tabBar: AnyView | undefined;

  return {
    /** `changes` are for a screen that switches between panes of its own. */
    renderAdornMenus(changes?: TitleBarOptions) {
      if (screen.isDestroyed) return; // The bars are the next screen's by now.
      if (!tabBar || tabBar.isDestroyed) {
        tabBar = new StreamActionCollectionView({ entries }).on('click:studentstreamaction', (entry: TabEntry) => entry.action());
      }
      const titleBar = new CorvantaStudentStreamTileTopMenu1View({
        get logoUri() {
          return logoSource(shared.currentProperty) ?? '';
        },
        ...titleBarOptions,
        ...changes,
      });
      titleBar.listenTo(shared.currentProperty, 'sync', titleBar.redraw); // It may have another logo by now, or be another house.
      showBars({ titleBar, tabBar });
    },

    clearAdornMenu() {
      showBars({ titleBar: false, tabBar: false });
    },
  };
}
