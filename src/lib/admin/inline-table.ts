import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import { control, controlsIn, focusRefused, settle, type ControlOf, type FormField } from '../controls';
import { AnyList, AnyRecord, blank } from '../data';
import { compareIds, countOf, entityOf, isEmpty, relationOf, relationsTo, type Entity, type Id } from '../entity';
import { confirm, icon, isEnterInInput, onFirstClick, touch } from '../views';
import './admin.css';
import { fullNameOf } from './columns';
import { withMember, type FormContext } from './form-fields';
import { rowKeysOf } from './form-layout';
import { InlineRow, pleaseSelect } from './inline-row';
import { classOf, textsOf } from './texts';

export interface InlineTableOptions extends FormContext {
  /** Instead of the fields of the records' own form. */
  cells: readonly string[];
  /** Laid over the settings that follow from the definition, by key. */
  cellSettings: { readonly [key: string]: FormField };
  /** For records that tie this one to another: the relation that leads there. It is picked from suggestions, each only once. */
  pick: string;
}

interface Members {
  /** What is being typed into the row that makes a new record. */
  fresh: AnyRecord;
  /** Whether a person has entered something there, and has not emptied it again. */
  isFilledIn: boolean;
  /** How many records there are, once a person has added or removed one. */
  count: string;
}
type Table = ControlOf<unknown, InlineTableOptions, Members>;

/** Records of another kind, one or several, that are made in this record's form and saved with it. */
export const InlineTable = control<unknown, InlineTableOptions, Members>('InlineTable', {
  label: 'group',
  className: 'inline-table',
  members: table => ({ fresh: freshRecord(table), isFilledIn: false, count: '' }),
  isDisabled: table => table.options.disabled || isUnseen(table),

  // Nobody expects Save to drop a row because Add was not pressed.
  commit: table => void table.waitFor(settle(table.el).then(() => table.isFilledIn && add(table))),

  draw(table) {
    const records = recordsOf(table);
    const takesMore = !table.isLocked && (isList(table) || !records.length);
    return html`
      ${isUnseen(table) ? html`<p class="quiet">These could not be loaded, and stay as they are.</p>` : nothing}
      ${takesMore ? freshRow(table) : nothing}
      ${records.length ? html`<div class="veska-table-list">${records.map(record => keptRow(table, record))}</div>` : nothing}
      <output class="only-heard">${table.count}</output>`;
  },
});

function keptRow(table: Table, record: AnyRecord) {
  const texts = textsOf(record.entity);
  const [title, label] = isList(table) ? [texts.deleteOne, 'Delete'] : [texts.remove, 'Remove'];
  const { pick } = table.options;
  const name = pick ? record.text(pick) : fullNameOf(record);
  return html`<div class="inline-row" role="group" aria-label=${name} @written=${() => markChanged(table, record)}>
    ${table.place(record, () => rowOf(table, record, { isKept: true, readonly: !isEditable(table, record) }))}
    ${
      table.isLocked
        ? nothing
        : html`
      <button type="button" class="round veska-delete-step-button" title=${title} aria-label="${label} ${name}"
        @click=${() => remove(table, record)}>${icon(trash)}</button>`
    }
  </div>`;
}

function freshRow(table: Table) {
  const { fresh } = table;
  return html`<div class="inline-row veska-table-create ${classOf(fresh.entity, 'table-create')}" @written=${() => {
    table.isFilledIn = isFilledIn(table.fresh);
  }} @keydown=${(event: KeyboardEvent) => addOnEnter(table, event)}>
    ${table.place(`fresh ${fresh.cid}`, () => rowOf(table, fresh))}
    <span class="button-group">
      <button type="button" class="button small secondary veska-add-step-button"
        @click=${onFirstClick(() => addTyped(table))}>Add</button>
      <button type="button" class="button small quiet veska-clear-step-button" @click=${() => clear(table)}>Clear</button>
    </span>
  </div>`;
}

function rowOf(
  { options: { references, cells, cellSettings, pick }, record: outer }: Table,
  record: AnyRecord,
  state = { isKept: false, readonly: false },
) {
  const kind = record.isNew() ? 'create' : 'edit';
  const keys = cells ?? rowKeysOf(record.entity, outer!.entity, kind);
  return new InlineRow({ record, keys, cellSettings, pick, references: references!, kind, ...state });
}

const isFilledIn = ({ entity, attributes }: AnyRecord): boolean =>
  Object.entries(attributes).some(([key, value]) =>
    value instanceof AnyRecord ? isFilledIn(value) : !isEmpty(value) && value !== entity.initial[key],
  );

/** Left alone, Enter would save the whole form. */
function addOnEnter(table: Table, event: KeyboardEvent) {
  if (!isEnterInInput(event)) return;
  event.preventDefault();
  void addTyped(table);
}

/** For a person's press: they go on typing in the next row, or where something keeps this one from being added. */
async function addTyped(table: Table) {
  await settle(table.el);
  const row = table.el.querySelector('.veska-table-create')!;
  add(table);
  controlsIn(table.el)[0]!.focus();
  focusRefused(row);
}

function add(table: Table) {
  const { fresh, record: outer, name } = table;
  const back = fresh.entity.relations.filter(({ field }) => field.to === outer!.entity.name).map(({ key }) => key);
  const cells = controlsIn(table.el.querySelector('.veska-table-create')!); // Some edit the person behind the row.
  for (const cell of cells) cell.showRefusal();
  // A cell keeps to itself what it cannot read or take, and the record looks sound without it.
  if (fresh.validate(back) || cells.some(({ hasError }) => hasError)) return;
  const { pick } = table.options;
  if (pick && recordsOf(table).some(record => compareIds(record.get(pick), fresh.get(pick)))) return clear(table);
  markChanged(table, fresh);
  if (isList(table)) heldList(table).add(takenOut(table)?.set(fresh.attributes) ?? fresh);
  else outer!.set({ [`_${name}`]: fresh });
  tellCount(table);
  clear(table);
}

/** The stored record that was removed here for the same pick. Made anew, it would lose what else it holds, or be refused as a second one. */
function takenOut({ record: outer, name, fresh, options: { pick } }: Table) {
  return pick ? outer!.movesIn(name).left.find(record => compareIds(record.get(pick), fresh.get(pick))) : undefined;
}

/** A record that ties two others tells the server when it has to be written. */
function markChanged({ options }: Table, record: AnyRecord) {
  if (options.pick) record.set({ isChanged: true }, { silent: true });
}

/** Asks first where the save would delete more than this form shows. */
async function remove(table: Table, record: AnyRecord) {
  const question = record.id && questionFor(table, record.entity);
  if (question && !(await confirm(`${question}\n${record.displayText}`, { warning: true }))) return;
  if (isList(table)) heldList(table).remove(record);
  else table.record!.unset(table.name);
  touch(table.el);
  tellCount(table);
  table.render();
}

/**
 * A single record is not shown whole. One of a list is, but for the records that point at it, such as the answers to a custom field. Those
 * without an administration hold nothing that somebody has entered, such as who has seen a reminder.
 */
function questionFor(table: Table, entity: Entity) {
  const texts = textsOf(entity);
  if (!isList(table)) return texts.remove;
  const holdsOthers = fieldOf(table).owned && relationsTo(entity).some(({ field, owner }) => field.kind === 'one' && owner.admin);
  return holdsOthers ? texts.deleteWhole : undefined;
}

function tellCount(table: Table) {
  table.count = countOf(recordsOf(table).length, table.fresh.entity);
}

function clear(table: Table) {
  Object.assign(table, { fresh: freshRecord(table), isFilledIn: false }).showError();
  table.render();
}

function recordsOf({ record, name }: Table): readonly AnyRecord[] {
  const held = record!.related(name);
  return held instanceof AnyList ? held.models : held ? [held] : [];
}

/** Whether a stored record came without these rows. One that was added would take the place of them all. */
function isUnseen(table: Table) {
  const { record, name } = table;
  if (!isList(table) || record!.isNew()) return false;
  const ids = record!.get(name) as readonly Id[] | null | undefined;
  return ids === undefined || (!!ids?.length && !record!.related(name));
}

function heldList(table: Table) {
  const { record, name } = table;
  if (!record!.related(name)) record!.set({ [`_${name}`]: [] }, { silent: true });
  return record!.related(name) as AnyList;
}

type Bound = Pick<Table, 'record' | 'name' | 'options'>;
const fieldOf = ({ record, name }: Bound) => relationOf(record!.entity, name)!.field;
const isList = (table: Bound) => fieldOf(table).kind === 'many';
/** A stored record that only stands here would not be saved with this form: what was typed into it would be lost. */
const isEditable = (table: Table, record: AnyRecord) => !table.isLocked && (record.isNew() || (isList(table) && !!fieldOf(table).owned));

function freshRecord(table: Bound) {
  const record = withMember(blank.record(entityOf(fieldOf(table).to)));
  const { pick } = table.options;
  if (pick) record.checks = values => (values[pick] ? undefined : { [pick]: pleaseSelect(record.entity, pick) });
  return record;
}
