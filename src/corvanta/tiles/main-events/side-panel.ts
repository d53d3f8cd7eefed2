import { html, nothing } from 'lit-html';
import { closeByBack, isTouched, onWake, Tabs, type Tab } from '../../../lib/views';
import type { Event } from '../../records';
import { shared } from '../../state';
import { CorvantaEventAttendeesWebView } from './attendees';
import { DetailsTab } from './details';
import { CorvantaMainEventsTileEventSidePanelView } from './editor';
import { ownerOn, type TabOptions } from './given';
import { CorvantaMainEventsTileEventReportPanelView } from './report';
import { ShareTab } from './share';

/** One event, beside the calendar. */
export class CorvantaMainEventsTileEventSidePanelTabbedView extends Tabs {
  private readonly owner: () => string | undefined;

  constructor({ page, model, startingTab }: Omit<TabOptions, 'hasEdits'> & { startingTab?: string }) {
    const given: TabOptions = { page, model, hasEdits: () => isTouched(editor.el) };
    const editor = new CorvantaMainEventsTileEventSidePanelView(given);
    const tabs: Tab[] = [
      // A ready view, so that what is typed outlasts a look at another tab.
      { name: 'Event', route: 'event', view: editor },
      { name: 'Details', route: 'details', view: () => new DetailsTab(given) },
      { name: 'Share', route: 'share', view: () => new ShareTab(given) },
      { name: 'Attendees', route: 'attendees', view: () => new CorvantaEventAttendeesWebView(given) },
      { name: 'Report', route: 'report', view: () => new CorvantaMainEventsTileEventReportPanelView(given) },
    ];
    super({
      className: 'side-panel event-panel',
      tabs: tabs.filter(({ route }) => tabRoutesOf(model).includes(route!)),
      startingTab,
    });
    Object.assign(this.el, { role: 'region', ariaLabel: model.isNew() ? 'New event' : model.displayText });
    this.owner = () => ownerOn(page, model);
    this.listenTo(model, 'sync', () => updateListed(model));
    this.listenTo(model, 'sync', this.redraw); // It may have gone to another property.
    // The calendar shows whether residents see it.
    this.listenTo(model, 'change:is_published', () => page.vent.trigger('trigger:refetchEvents'));
    // Who goes is asked again by the tabs that show it: that answer is many times as long.
    if (!model.isNew() && !model.isTemplate) onWake(this, () => model.fetch({}, { suppressSpinner: true }).catch(() => {}));
    closeByBack(this, () => page.vent.trigger('leave:sidepanel'));
  }

  override template() {
    const owner = this.owner();
    return html`${owner ? html`<p class="panel-note">${owner}</p>` : nothing}${super.template()}`;
  }
}

function tabRoutesOf(event: Event) {
  if (event.isNew()) return ['event'];
  if (event.isTemplate) return ['event', 'details'];
  return ['event', 'details', ...(event.hasFinished() ? ['share'] : []), 'attendees', 'report'];
}

/** The calendar has a record of its own for an event that is new, or whose month was left and shown again. */
function updateListed(event: Event) {
  const listed = shared.currentEvents.get(event.id);
  if (listed !== event) listed?.take(event);
}
