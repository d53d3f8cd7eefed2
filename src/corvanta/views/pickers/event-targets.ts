/*
 * Lists a checkbox for the whole portfolio and one for each target below it. Ticking the first
 * writes to the event setting's record and redraws with the class `whole`; the other boxes have no
 * listener here, and their state stays in the DOM.
 */
import { html } from 'lit-html';
import type { AnyList, AnyRecord } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { View } from '../../../lib/views';
import './pickers.css';

/** The places that an event can be aimed at. The first box stands for the whole portfolio, and hides the others. */
export class EventTargetCheckboxes extends View<{ eventSetting: AnyRecord; eventTargets: AnyList }> {
  static override tag = 'ul';
  static override className = 'event-targets';

  private isWholePortfolio = false;

  override template() {
    const { eventSetting, eventTargets } = this.options;
    return html`
      <li class="veska-pelbrook-calendar-portfolio-target ${this.isWholePortfolio ? 'whole' : ''}" @change=${this.toggle}>
        ${box(`event-settings-${eventSetting.id}`, eventSetting.text('name'), 0)}
      </li>
      ${eventTargets.models.map(
        target => html`
        <li class="veska-pelbrook-calendar-event-target">${box(`event-settings-property${target.id}`, target.text('name'), target.id)}</li>`,
      )}`;
  }

  private toggle() {
    const { eventSetting } = this.options;
    // The new state is the opposite of what the record holds, not what the box reports. It is
    // stored as a number: an unset `checked` becomes 1, and the next change makes it 0.
    this.isWholePortfolio = !isOn(eventSetting.get('checked'));
    eventSetting.set({ checked: Number(this.isWholePortfolio) });
    this.render();
  }
}

/**
 * The value tells the boxes apart: 0 for the whole portfolio, otherwise the property's id.
 */
const box = (id: string, name: string, value: unknown) =>
  html`<label class="tick"><input type="checkbox" id=${id} name=${name} value=${value}>${name}</label>`;
