import { html, nothing } from 'lit-html';
import { AnyList, recordOf, type AnyRecord } from '../../data';
import { compareIds, type Errors, type Id } from '../../entity';
import { holdWork, isEnterInInput, isTouched, touch, whenFree } from '../../views';
import { settle } from '../control';
import { entries } from '../choices/entries';
import { enteredValue } from '../text/typing';
import type { FieldSettings } from '../form/field';
import { FieldGroup, type GroupOptions } from './field-group';

export interface MemberAddressOptions extends GroupOptions {
  member: AnyRecord;
  /** The address that is picked at first: itself, or its id. */
  model?: AnyRecord;
  selectedAddress?: Id | null;
}

const fields: [block: string, name: string, width: string, settings?: FieldSettings][] = [
  ['address', 'address', 'medium-6', { autocomplete: 'address-line1' }],
  ['address_2', 'address_2', 'medium-6', { autocomplete: 'address-line2' }],
  ['suburb', 'suburb', 'small-7 medium-6', { autocomplete: 'address-level2' }],
  ['postcode', 'postcode', 'small-5 medium-6', { autocomplete: 'postal-code' }],
  ['state', 'state', 'medium-6', { autocomplete: 'address-level1' }],
  ['country', 'country', 'medium-6', { control: 'Country', tooltip: '' }],
  ['authority', 'authority_to_leave', ''],
  ['notes', 'notes', ''],
];

/**
 * Picks, creates and changes a member's addresses. Saving is the screen's work: it hears "trigger:coreMemberAddressSubmit".
 * "trigger:coreMemberAddressSelect" says what was picked, "trigger:coreMemberAddressUpdate" what was opened.
 */
export class MemberAddressFields extends FieldGroup<MemberAddressOptions> {
  protected readonly suffix = 'MemberAddress';

  private picked = this.options.model ?? this.addresses().find(({ id }) => compareIds(id, this.options.selectedAddress));
  /** An address that is left half changed stays what it was. */
  private draft?: AnyRecord;
  private isOpen = false;
  /** Addresses that were made here, and are perhaps not among the member's yet. */
  private readonly created = new Set<AnyRecord>();
  private known = new Set(this.addresses());

  constructor(options: MemberAddressOptions) {
    super(options);
    const list = options.member.related('member_addresss');
    if (list) this.listenTo(list, 'update reset', this.onAddedAddress);
    this.listenTo(options.member, 'sync', this.redraw);
  }

  override template() {
    const offered = [...new Set([...this.addresses(), ...this.created, ...(this.picked ? [this.picked] : [])])];
    const named = offered.map(address => ({ value: address.cid, text: address.text('address') }));
    const choices = [{ value: '', text: 'Select an address' }, ...named];
    const pick = (event: Event) => this.pick(offered.find(({ cid }) => cid === enteredValue(event)));
    return html`
      <div class="beside">
        <span class="veska-select veska-member-address-field-select">
          <select id=${this.layoutId} aria-label="Addresses" @input=${pick} ${entries(choices, [this.picked?.cid ?? ''])}></select>
        </span>
        <button type="button" class="button secondary veska-member-address-field-update" aria-expanded=${this.isOpen}
          @click=${this.onUpdateAddress}>${this.picked ? 'Update' : 'Create'}</button>
      </div>
      ${this.draft ? this.editor(this.draft) : nothing}`;
  }

  /** The form for one address. It is hidden, not dropped, after a submit: the screen's save may be refused. */
  private editor(draft: AnyRecord) {
    const blocks = fields.map(([block, name, width, settings]) =>
      this.block(`veska-member-address-field-${block}`, this.field(draft, name, settings), width),
    );
    return html`<div class="stack address-editor" ?hidden=${!this.isOpen} @keydown=${this.pressKey}>
      <div class="row form-fields">${blocks}</div>
      <button type="button" class="button secondary veska-member-address-field-button" @click=${this.onSubmitAddress}>Update Address</button>
    </div>`;
  }

  private get editorElement() {
    return this.el.querySelector<HTMLElement>('.address-editor');
  }

  private addresses() {
    const held = this.options.member.related('member_addresss');
    return held instanceof AnyList ? held.models : [];
  }

  private pick(address?: AnyRecord) {
    whenFree(this.editorElement ?? [], () => {
      this.picked = address;
      this.draft = undefined;
      this.isOpen = false;
      this.render();
      this.trigger('trigger:coreMemberAddressSelect', address);
    });
    this.render(); // The list names the open address until its person has let it go.
  }

  private onAddedAddress() {
    const added = this.addresses().filter(address => !this.known.has(address));
    this.known = new Set(this.addresses());
    for (const made of this.created) if (added.some(({ id }) => compareIds(id, made.id))) this.created.delete(made);
    if (added.length === 1 && !this.isOpen) this.picked = added[0];
    this.redraw();
  }

  private onUpdateAddress() {
    const address = (this.picked ??= recordOf('Core.MemberAddress', { member_id: this.options.member.id, address: 'New address' }));
    if (!this.isOpen) this.draft = address.copy();
    this.isOpen = true;
    this.render();
    holdWork(this.editorElement!, { isNeeded: () => this.isOpen });
    this.trigger('trigger:coreMemberAddressUpdate', address);
    const first = this.editorElement!.querySelector('input')!;
    first.focus();
    if (address.isNew()) first.select(); // "New address" only names it in the list until its own text is typed.
  }

  /** Hands over what was typed into an address that is still open. Returns false when it breaks a rule. */
  async submitOpen() {
    if (!this.isOpen || !isTouched(this.editorElement!)) return true;
    await this.onSubmitAddress();
    return !this.isOpen;
  }

  private async onSubmitAddress() {
    const { picked, draft } = this;
    const isWhole = await settle(this.el);
    if (!picked || !draft || !this.isOpen || draft.validate() || !isWhole) return;
    if (picked.isNew()) this.created.add(picked);
    picked.set(draft.changes());
    this.stopListening(picked).listenTo(picked, 'invalid', (_, errors: Errors) => this.reopen(draft, errors));
    this.listenTo(picked, 'error', () => this.reopen(draft));
    this.isOpen = false;
    this.render();
    this.el.querySelector('select')!.focus();
    this.trigger('trigger:coreMemberAddressSubmit', picked);
  }

  private reopen(draft: AnyRecord, errors: Errors = {}) {
    if (draft !== this.draft) return;
    this.isOpen = true;
    this.render();
    touch(this.editorElement!); // The form around it may count as saved.
    draft.refuse(errors);
  }

  /** Enter would submit the form around the group, and without the address. */
  private pressKey(event: KeyboardEvent) {
    if (!isEnterInInput(event)) return;
    event.preventDefault();
    void this.onSubmitAddress();
  }
}
