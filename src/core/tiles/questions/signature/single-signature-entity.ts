import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { ComboBox, controlsIn, SignaturePad, TextField } from '../../../../lib/controls';
import { draft, type AnyList, type AnyRecord } from '../../../../lib/data';
import { compareIds, json, text, type Id, type Row } from '../../../../lib/entity';
import { session } from '../../../../lib/session';
import { aOrAn } from '../../../../lib/text';
import { icon, View } from '../../../../lib/views';
import { nameOfSigner, type Signer, type Strokes } from '../../../questions/codecs';
import { hasChoices, hasName } from '../../../questions/records';
import { snapshotOf } from '../../../questions/snapshots';

interface Options {
  signer?: Signer;
  fieldId: string;
  fieldClass?: string;
  entityOptions?: AnyList;
  nameOf?(record: AnyRecord): string;
  logged_in_user?: boolean;
  otherLabel?: string;
}

const other = 'other';
const isOwnRecord = (record: AnyRecord) => compareIds(record.get('member_id'), session.member.id);
const fields = { choice: text({ label: 'Signer' }), name: text({ label: 'Name of the signer' }), signature: json<Strokes>() };

/** Who signs: the person who is signed in, a record from a list, or a typed name. The pad opens once that is known. */
export class SingleSignatureEntity extends View<Options> {
  static override className = 'signer';

  private readonly entry = draft('EntitySignature', { fields });
  private who?: { entity: Id; _entity?: Row };
  /** Counts the fresh starts: each has a pad of its own. */
  private turn = 0;
  private hasPad = !!this.options.signer;
  /** Whether the pad shows a signature from before, which it only displays. */
  private isSigned = Object.values(this.options.signer?.signature ?? {}).some(Boolean);

  constructor(options: Options) {
    super(options);
    const { signer, entityOptions } = options;
    if (signer) {
      const { entity, _entity, signature } = signer;
      this.who = { entity, _entity };
      this.entry.set(_entity ? { choice: String(entity), signature } : { choice: other, name: String(entity), signature });
    }
    if (this.isOwn) this.listenTo(entityOptions!, 'sync', this.findOwnRecord);
  }

  get signer(): Signer | undefined {
    return this.who && { ...this.who, signature: this.entry.get('signature') ?? {} };
  }

  /** False where this person is offered nobody to sign, and cannot type a name either. */
  get hasChoices() {
    const { entityOptions, otherLabel } = this.options;
    if (!entityOptions) return true;
    return this.isOwn ? hasChoices(entityOptions, isOwnRecord) : !!otherLabel || hasChoices(entityOptions);
  }

  private get isOwn() {
    return !!(this.options.logged_in_user && this.options.entityOptions && session.member.id);
  }

  private get ownRecord() {
    return this.options.entityOptions!.models.find(isOwnRecord);
  }

  override template() {
    const { entityOptions } = this.options;
    const isTyped = !this.isOwn && (!entityOptions || this.entry.get('choice') === other);
    const list = entityOptions && !this.isOwn && this.place('list', () => this.list(entityOptions));
    return html`
      <div class="veska-single-signature-field-entity">${this.isOwn ? this.ownName() : list || nothing}</div>
      <div class="veska-single-signature-field-textField">${isTyped ? this.place('name', () => this.nameField()) : nothing}</div>
      <div class="veska-single-signature-field-addButton">${isTyped ? this.addButton() : nothing}</div>
      <div class="veska-single-signature-field-signature">
        ${this.hasPad ? this.place(this.turn, () => this.pad()) : nothing}
        ${
          this.hasPad && this.isSigned && (!this.isOwn || this.ownRecord)
            ? html`<button type="button" class="button small secondary" @click=${this.signAgain}>Sign again</button>`
            : nothing
        }
      </div>`;
  }

  openPad() {
    this.hasPad = !!this.who;
    this.redraw();
  }

  private ownName() {
    const { label } = this.options.entityOptions!.entity;
    if (this.signer) return html`<b>${nameOfSigner(this.signer)}</b>`;
    return this.turn ? html`<p class="quiet">Only ${aOrAn(label.toLowerCase())} can sign here.</p>` : nothing;
  }

  private list(records: AnyList) {
    const { fieldId, fieldClass, otherLabel, nameOf = ({ displayText }) => displayText } = this.options;
    const people = () => records.models.filter(hasName).map(record => ({ id: record.id, name: nameOf(record) }));
    const choices = () => [...people(), ...(otherLabel ? [{ id: other, name: otherLabel }] : [])];
    const empty = `Select ${aOrAn(records.entity.label)}`;
    const list = new ComboBox({
      model: this.entry,
      name: 'choice',
      label: '',
      fieldId: `${fieldId}SingleSignatureEntity`,
      fieldClass,
      empty,
      options: choices(),
    });
    list.listenTo(records, 'update reset', () => {
      list.options.options = choices();
      list.redraw();
    });
    return list.on('trigger:coreComboBoxChange', () => this.signAs(records.get(list.value)));
  }

  private nameField() {
    const { fieldId, fieldClass, entityOptions } = this.options;
    const id = `${fieldId}SingleSignature${entityOptions ? 'Other' : 'Entity'}`;
    const field = new TextField({ model: this.entry, name: 'name', label: '', placeholder: 'Name', fieldId: id, fieldClass });
    field.on('trigger:coreTextFieldChange', () => this.takeName());
    return field.on('trigger:input:keyup', ({ key }: KeyboardEvent) => key === 'Enter' && this.goToPad());
  }

  private addButton() {
    return html`<button type="button" class="round" aria-label="Sign" title="Sign" @click=${this.signAsTyped}>${icon(plus)}</button>`;
  }

  private pad() {
    const { fieldId, fieldClass } = this.options;
    const id = `${fieldId}SingleSignatureSignature`;
    const nameNow = () => nameOfSigner(this.signer!);
    return new SignaturePad({
      model: this.entry,
      name: 'signature',
      label: '',
      fieldId: id,
      fieldClass,
      get signer() {
        return nameNow();
      },
    });
  }

  /** A signature that is there stays, whoever opens the submission later and whenever the list arrives. */
  private findOwnRecord() {
    if (this.who) this.redraw();
    else this.signAs(this.ownRecord);
  }

  /** Whoever corrects a name keeps what was signed under it. The pad opens later: now it would move the button that is being pressed. */
  private takeName() {
    const name = this.entry.get('name')?.trim();
    if (!name) return this.signAs();
    this.who = { entity: name };
    controlsIn(this.el).at(-1)!.redraw(); // The pad offers to write the name.
  }

  /** Without a record, as the typed name. Another signer starts on an empty pad. */
  private signAs(record?: AnyRecord) {
    const isTyped = !this.options.entityOptions || this.entry.get('choice') === other;
    const name = isTyped && this.entry.get('name')?.trim();
    const _entity = record && { member_name: record.displayText, ...snapshotOf(record) };
    this.who = record ? { entity: record.id!, _entity } : name ? { entity: name } : undefined;
    this.hasPad = !!this.who;
    this.startAfresh();
  }

  private signAsTyped() {
    this.signAs();
    this.goToPad();
  }

  /** Whoever opens the submission later signs under their own name. */
  private signAgain() {
    if (this.isOwn) this.signAs(this.ownRecord);
    else this.startAfresh();
    this.goToPad();
  }

  /** Without a signer there is no pad, and the focus goes to where one is named. */
  private goToPad() {
    this.hasPad = !!this.who;
    this.render();
    controlsIn(this.el).at(-1)!.focus();
  }

  private startAfresh() {
    this.entry.set({ signature: null }, { silent: true });
    this.isSigned = false;
    this.turn++;
    this.render();
  }
}
