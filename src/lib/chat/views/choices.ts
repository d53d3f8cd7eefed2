import { html, nothing } from 'lit-html';
import { isOn } from '../../entity';
import { foundStatus, reportFailure, View } from '../../views';
import { isPerson, tagOf, type Target } from '../records';
import { chatAvatar } from './parts';

const steps: { [key: string]: number | undefined } = { ArrowUp: -1, ArrowDown: 1 };

/** People and channels that were found for a text, with a highlight that the keys of its input move. Raises "trigger:selected". */
export class ChoicesView extends View<{ label: string; className: string; emptyText?: string }> {
  readonly id = `chatChoices${++made}`;
  private found?: readonly Target[];
  private active?: number;
  private turn = 0;

  get isOpen() {
    return !!this.found?.length;
  }
  /** For the input's `aria-activedescendant`. */
  get activeId() {
    return this.active === undefined ? nothing : `${this.id}-${this.active}`;
  }

  /** Of two searches that overlap, the newer one counts. One that fails leaves what was found before. */
  async fill(finding: Promise<readonly Target[]>) {
    const turn = ++this.turn;
    const found = await finding.catch(reportFailure);
    if (found && turn === this.turn) this.take(found);
  }

  clear() {
    this.turn++;
    if (this.found) this.take(undefined);
  }

  /** Answers whether the key was one of the list's. Enter without a highlight is not. */
  press({ key }: KeyboardEvent) {
    const { found = [] } = this;
    const step = steps[key];
    if (step && found.length) {
      this.take(found, ((this.active ?? (step > 0 ? -1 : 0)) + step + found.length) % found.length);
      this.el.querySelector('.active')?.scrollIntoView({ block: 'nearest' });
    } else if (key === 'Enter' && this.active !== undefined) this.trigger('trigger:selected', found[this.active]);
    else return false;
    return true;
  }

  override template() {
    const { label, emptyText } = this.options;
    return html`
      <ul role="listbox" id=${this.id} aria-label=${label} tabindex="-1" ?hidden=${!this.isOpen}>${this.found?.map((target, position) => this.row(target, position))}</ul>
      ${foundStatus(this.found && `${this.found.length} found`, this.found?.length === 0 && emptyText ? html`<p class="veska-chat-note">${emptyText}</p>` : undefined)}`;
  }

  private row(target: Target, position: number) {
    const isActive = position === this.active;
    return html`
      <li role="option" id="${this.id}-${position}" class=${isActive ? 'active' : ''} aria-selected=${isActive}
        @mousedown=${(event: Event) => event.preventDefault()} @click=${() => this.trigger('trigger:selected', target)}>
        ${chatAvatar(target, 'small')}
        <span><b>${isPerson(target) ? '@' : '#'}${tagOf(target)}</b>${fullName(target)}</span>
      </li>`;
  }

  private take(found?: readonly Target[], active?: number) {
    Object.assign(this, { found, active });
    this.render().trigger('change');
  }
}

/** The real name of somebody who shows it. */
export const fullName = (target: Target) =>
  isPerson(target) && isOn(target.get('show_name')) && target.get('member_name')
    ? html`<span class="full-name"> - ${target.get('member_name')}</span>`
    : nothing;

let made = 0;
