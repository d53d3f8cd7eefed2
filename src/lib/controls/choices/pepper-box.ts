/*
 * Draws a relation to many as two lists, with buttons, double click and Enter to move entries
 * across. Every drawing derives both sides anew from the field's value and the offered choices,
 * then narrows them by the search. Marks, search text and drawn lengths are kept on the field, so
 * they outlast a redraw. Adding and removing end in `field.change`, while moving up or down
 * changes only the order numbers on the records.
 */
import { finds } from '../../text';
import { html, nothing } from 'lit-html';
import { castId } from '../../entity';
import { foundStatus, showMessage } from '../../views';
import { choiceOf, choicesOf, heldBy, isUnfetched, listPairOf, recordOfChoice, valueTexts } from './choices';
import type { Choice, ChoiceOptions } from './choices';
import { control, type ControlOf } from '../definition';
import { entries, selectedValues } from './entries';
import { enteredValue } from '../text/typing';

export interface PepperBoxOptions extends ChoiceOptions {
  /** The chosen records can be moved up and down, and are numbered under `orderField`. */
  orderable: boolean;
  orderField: string;
}
type Side = 'Left' | 'Right';
interface Members {
  marked: Record<Side, string[]>;
  /** How many entries each list has drawn; more follow when it is scrolled. */
  drawn: Record<Side, number>;
  search: string;
}
type Field = ControlOf<string[], PepperBoxOptions, Members>;

const page = 100;

/** A relation to many: what can be chosen on one side, what is chosen on the other. */
export const PepperBox = control<string[], PepperBoxOptions, Members>('PepperBox', {
  className: 'veska-pepper-box',
  label: 'group',
  writes: 'loudly',
  members: () => ({ marked: { Left: [], Right: [] }, drawn: { Left: page, Right: page }, search: '' }),
  read: valueTexts,
  write: (values, field) => listPairOf(field.record, field.name, values.map(castId), choicesOf(field)),
  details: () => [],
  isDisabled: field => field.options.disabled || isUnfetched(field),

  draw(field) {
    const offered = choicesOf(field);
    const ids = new Set(field.value);
    // Kept apart from `chosen`, which the search narrows: numbering has to count the entries that
    // are hidden at the moment too.
    const everyChosen = chosenOf(field, offered);
    const available = matching(
      field,
      offered.filter(({ value }) => !ids.has(value)),
    );
    const chosen = matching(field, everyChosen);
    // Marks are matched against the entries that suit the search, so a marked entry that the
    // search hides is not moved.
    const addMarked = () => add(field, marked(field, 'Left', available), everyChosen);
    const removeMarked = () => remove(field, marked(field, 'Right', chosen));
    const button = (className: string, text: string, press: () => void, label?: string) => html`
      <button type="button" class="button small ${className}" aria-label=${label ?? nothing} ?disabled=${field.isLocked}
        @click=${press}>${text}</button>`;
    return html`<div class="veska-pepper-box-container" id=${field.id}>
      ${offered.length > page ? searchField(field) : nothing}
      ${list(field, 'Left', available, addMarked)}
      <div class="moves">
        ${button('secondary btnRight', '>>', addMarked, 'Add the marked options')}
        ${button('secondary btnLeft', '<<', removeMarked, 'Remove the marked entries')}
        ${button('quiet btnSelectAll', 'Select All', () => add(field, available, everyChosen, 'No items available'))}
        ${button('quiet btnUnselectAll', 'Unselect All', () => remove(field, chosen))}
        ${
          field.options.orderable
            ? [
                button('quiet btnUp', 'up', () => move(field, everyChosen, 'Up')),
                button('quiet btnDown', 'down', () => move(field, everyChosen, 'Down')),
              ]
            : nothing
        }
      </div>
      ${list(field, 'Right', chosen, removeMarked)}
      ${foundStatus(`${available.length} ${available.length === 1 ? 'option' : 'options'}, ${chosen.length} selected`)}
    </div>`;
  },
});

function list(field: Field, side: Side, choices: Choice[], moveAcross: () => void) {
  const drawMore = ({ target }: Event) => {
    const { scrollTop, scrollHeight, clientHeight } = target as HTMLElement;
    // Draws more once less than three heights remain below the visible part: with a height of 200
    // and 2000 in all, from a scroll position of 1200.
    if (field.drawn[side] >= choices.length || scrollTop + 4 * clientHeight < scrollHeight) return;
    field.drawn[side] += page;
    field.render();
  };
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    moveAcross();
  };
  const given = field.attributes({
    id: field.id + side,
    name: side === 'Right' ? field.name : undefined,
    class: 'list-box',
    'aria-label': undefined,
  });
  return html`<div>
    <label for=${field.id + side}>${side === 'Left' ? 'Options' : 'Selected'}</label>
    <select multiple ${given} ?disabled=${field.isLocked} ${entries(choices.slice(0, field.drawn[side]), field.marked[side])}
      @input=${(event: Event) => {
        field.marked[side] = selectedValues(event);
      }}
      @dblclick=${moveAcross} @keydown=${pressKey} @scroll=${drawMore}></select>
  </div>`;
}

/** Nobody finds one resident among thousands by scrolling. */
function searchField(field: Field) {
  const search = (event: Event) => {
    field.search = enteredValue(event).trim();
    // Both lists start short again, since the earlier lengths belonged to other matches.
    field.drawn = { Left: page, Right: page };
    field.render();
  };
  return html`<span class="veska-input"><input type="search" placeholder="Search" aria-label="Search" @input=${search}
    @keydown=${(event: KeyboardEvent) => {
      if (event.key === 'Enter') event.preventDefault();
    }}></span>`;
}

const matching = ({ search }: Field, choices: Choice[]) => (search ? choices.filter(({ text }) => finds(search, text)) : choices);
/**
 * Gives 0 where there is no record or no order, so numbering in an empty list starts at 1.
 */
const orderOf = (field: Field, choice?: Choice) => Number(recordOfChoice(choice)?.get(field.options.orderField ?? '') ?? 0);
const giveOrder = (field: Field, choice: Choice, order: number) => recordOfChoice(choice)?.set({ [field.options.orderField!]: order });

function marked(field: Field, side: Side, choices: Choice[]) {
  const values = new Set(field.marked[side]);
  return choices.filter(({ value }) => values.has(value));
}

/**
 * Looks each value up among the offered and the held records, so a chosen record that is no longer
 * offered still appears. Held ones come last in the map and win over an offered one with the same
 * value. A value known to neither is not drawn, but stays in the field's value.
 */
function chosenOf(field: Field, offered: Choice[]) {
  const held = heldBy(field.record, field.name).map(item => choiceOf(item, field.options));
  const known = new Map([...offered, ...held].map(choice => [choice.value, choice]));
  const chosen = field.value.flatMap(value => known.get(value) ?? []);
  return field.options.orderable ? chosen.sort((a, b) => orderOf(field, a) - orderOf(field, b)) : chosen;
}

function add(field: Field, wanted: Choice[], chosen: Choice[], whenNone = 'No item selected') {
  if (!field.options.options) return refuse(field, whenNone);
  const added = wanted.filter(({ isDisabled }) => !isDisabled);
  // The last entry has the highest number because `chosen` arrives sorted when it is orderable.
  // After 1, 2 and 3, two new entries get 4 and 5.
  const last = orderOf(field, chosen.at(-1));
  // Numbered before the change, so that the drawing that follows can sort by these numbers.
  if (field.options.orderable) added.forEach((choice, position) => giveOrder(field, choice, last + position + 1));
  field.marked.Left = [];
  field.change([...field.value, ...added.map(({ value }) => value)]);
}

function remove(field: Field, choices: Choice[]) {
  if (!field.options.options) return refuse(field, 'No item selected');
  const gone = new Set(choices.map(({ value }) => value));
  field.marked.Right = [];
  // The remaining entries keep their numbers, so gaps can arise: removing 2 from 1, 2, 3 leaves 1
  // and 3. The next move up or down closes them.
  field.change(field.value.filter(value => !gone.has(value)));
}

function refuse(field: Field, message: string) {
  showMessage('alert', message);
  field.announce(field.value);
}

/**
 * Shifts the marked entries by one place. Down is done as Up on the reversed list, which is turned
 * back before numbering. The marks stay, so pressing again moves the same entries further.
 */
function move(field: Field, chosen: Choice[], direction: 'Up' | 'Down') {
  const moved = new Set(marked(field, 'Right', chosen));
  const order = direction === 'Up' ? [...chosen] : chosen.toReversed();
  for (let at = 1; at < order.length; at++) {
    // Swaps only past an unmarked neighbour, which keeps marked blocks together: a, b, c, d with b
    // and c marked becomes b, a, c, d and then b, c, a, d. A block that is already first stays
    // where it is.
    if (moved.has(order[at]!) && !moved.has(order[at - 1]!)) order.splice(at - 1, 2, order[at]!, order[at - 1]!);
  }
  if (direction === 'Down') order.reverse();
  // Every chosen entry is numbered anew from 1 and announced, not just those that moved.
  order.forEach((choice, position) => {
    giveOrder(field, choice, position + 1);
    field.trigger(`trigger:moveItem${direction}`, choice.item);
  });
  // The value itself is unchanged, so there is no `field.change` here; drawing and announcing are
  // done by hand.
  field.render();
  field.announce(field.value);
}
