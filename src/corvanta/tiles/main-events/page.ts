/*
 * Keeps track of which event is open and turns requests from the bus into a drawn side panel.
 * Requests to open another event or to leave pass through `whenFree` with the panel's elements
 * before they take effect. Opening, closing and changing the top tab all end in `show`, which
 * stores the state, renders and then announces it on the bus.
 */
import { html, nothing } from 'lit-html';
import { recordOf } from '../../../lib/data';
import { focusHeading, isFocusLost, mayLeave, Tabs, View, whenFree } from '../../../lib/views';
import type { Event } from '../../records';
import { CorvantaMainEventsTileCalendarPanelView } from './calendar-panel';
import type { PageOptions } from './given';
import { CorvantaMainEventsTileLibraryPanelView } from './library-panel';
import { CorvantaMainEventsTileEventSidePanelTabbedView } from './side-panel';

/** The calendar or the library, and beside it the event that is open. It raises "sidepanel:changed" on the bus, with that event or none. */
export class CorvantaMainEventsTileMainEventPageView extends View<PageOptions> {
  static override className = 'events-page fills';

  /**
   * This object is also the key under which the side panel is placed. `open` makes a new one each
   * time, so even the same event opened again gets a new place.
   */
  private opened?: { model: Event; startingTab?: string };
  private focusedBefore?: Element | null;

  override onShow() {
    const { vent } = this.options;
    // `this.panel` is read at each request, not when listening starts, since the panel comes and
    // goes.
    const openInstead = (model: Event) => whenFree(this.panel, () => this.open(model));
    this.listenTo(vent, 'click:button:fullcalendar:addevent open:sidepanel', openInstead);
    // Opens a blank event in place of the current one; it does not load that one again.
    this.listenTo(vent, 'refresh:sidepanel', () => openInstead(recordOf('Corvanta.Event')));
    // Goes straight to `open`, without `whenFree`, and does nothing while no event is open.
    this.listenTo(vent, 'moveTo:sidepanel', (tab: string) => this.opened && this.open(this.opened.model, tab));
    // Leaving takes two steps: this one waits for the panel to be free, then raises the event that
    // closes it. Whoever raises that second event directly closes the panel without being held up.
    this.listenTo(vent, 'leave:sidepanel', () => whenFree(this.panel, () => vent.trigger('click:sidepanel:close:button')));
    this.listenTo(vent, 'click:sidepanel:close:button', this.close);
  }

  /**
   * Empty while nothing is open, so that `mayLeave` is then called without arguments.
   */
  private get panel() {
    return [...this.el.querySelectorAll<HTMLElement>('.event-panel')];
  }

  override template() {
    const { opened, options: page } = this;
    return html`
      ${this.place('tabs', () => this.topRowTabs())}
      ${opened ? this.place(opened, () => new CorvantaMainEventsTileEventSidePanelTabbedView({ page, ...opened })) : nothing}`;
  }

  private topRowTabs() {
    const { vent } = this.options;
    const tabs = [
      // Ready, so that a look into the library keeps its month and its filter.
      { name: 'Calendar', route: 'calendar', view: new CorvantaMainEventsTileCalendarPanelView(this.options) },
      { name: 'Library', route: 'library', view: () => new CorvantaMainEventsTileLibraryPanelView(this.options) },
    ];
    // Calls `show`, not `close`, which would take the focus away from the tab just pressed and
    // back to an earlier element.
    return new Tabs({ tabs, beforeTabChange: () => mayLeave(...this.panel) }).on('trigger:tabViewTabClicked', ({ route }) => {
      this.show(undefined);
      if (route === 'calendar') vent.trigger('trigger:refetchEvents');
    });
  }

  private open(model: Event, startingTab?: string) {
    // Remembered only from outside the panel and dialogs. If an entry opens an event and the panel
    // then moves to another tab, the entry is still what `close` returns to, not a button that
    // vanished with the panel.
    if (!document.activeElement?.closest('.side-panel, dialog')) this.focusedBefore = document.activeElement;
    this.options.vent.trigger('trigger:getAttendees', model);
    this.show({ model, startingTab });
    // Has to follow `show`, which draws these elements. A new event starts in its first input, a
    // stored one on its selected tab.
    this.el.querySelector<HTMLElement>(model.isNew() ? '.side-panel input' : '.side-panel [aria-selected=true]')?.focus();
  }

  private close() {
    this.show(undefined);
    if (this.focusedBefore instanceof HTMLElement) this.focusedBefore.focus();
    if (isFocusLost()) focusHeading(this.el); // The entry that was pressed may have been drawn anew.
  }

  private show(opened: typeof this.opened) {
    this.opened = opened;
    this.render();
    this.options.vent.trigger('sidepanel:changed', opened?.model);
  }
}
