import { isSignedIn } from '../../../lib/session';
import { showBars } from '../../../lib/shell';
import { View } from '../../../lib/views';
import type { Event } from '../../records';
import { adornMenus, CorvantaStudentStreamTileTopMenu1View } from '../../views';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '../../events/card';
import { closingBar } from './closing-bar';
import type { Stream } from './stream';

export class SingleEventView extends View<{ model: Event; stream: Stream }> {
  static override className = 'corvanta-event-view';

  override onShow() {
    const bar = closingBar('Event', this.options.stream.vent);
    if (isSignedIn()) adornMenus(this, bar).renderAdornMenus();
    else showBars({ titleBar: new CorvantaStudentStreamTileTopMenu1View(bar), tabBar: false });
  }

  override template() {
    const {
      model,
      stream: { vent },
    } = this.options;
    return this.place('card', () => new EventCard({ model, vent, expanded: true, isLoggedOut: !isSignedIn() }));
  }
}
