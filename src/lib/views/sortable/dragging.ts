import { Accessibility, DragDropManager, Droppable, KeyboardSensor, PointerSensor } from '@dnd-kit/dom';
import { isSortable, Sortable } from '@dnd-kit/dom/sortable';
import type { SortableCompositeView } from '.';
import type { AnyRecord } from '../../data';
import { gripSensor, wholeItemSensor } from './sensors';

type List = SortableCompositeView<any>; // Connected lists hold the same kind of record; only their screen knows which.

const lists = new Map<string, Dragging>();
/** How far beyond its window a list that scrolls takes drops, in pixels. */
const reach = 200;
let manager: DragDropManager | undefined;
let made = 0;

/** Makes the items of one list draggable. While a drag lasts only elements move; the records follow when it has ended. */
export class Dragging {
  readonly id = `list ${++made}`;
  private readonly kind: string;
  private readonly area: Droppable;
  private readonly items = new Map<HTMLElement, Sortable>();

  constructor(readonly list: List) {
    manager ??= startManager();
    this.kind = list.options.connectWith ?? this.id;
    this.area = new Droppable({ id: this.id, element: list.el, accept: this.kind }, manager);
    list.el.addEventListener('scroll', () => manager?.dragOperation.status.dragging && this.look(), { signal: list.signal });
    lists.set(this.id, this);
    this.follow();
  }

  follow() {
    const shown = this.list.items();
    this.rank(shown.length);
    const elements = new Set(shown.map(({ el }) => el));
    for (const [el, item] of this.items) {
      if (elements.has(el)) continue;
      item.destroy();
      this.items.delete(el);
    }
    shown.forEach(({ record, el }, index) => {
      const item = this.items.get(el) ?? this.makeItem(el, record, index);
      this.items.set(el, Object.assign(item, { index, group: this.id }));
    });
  }

  /** Whether the item that is dragged from here is over another list now. Without its only one this list is empty, and takes it back as such. */
  giveAway(isAway: boolean) {
    this.rank(this.items.size - Number(isAway));
  }

  destroy() {
    for (const item of this.items.values()) item.destroy();
    this.area.destroy();
    lists.delete(this.id);
    if (lists.size) return;
    manager?.destroy();
    manager = undefined;
  }

  /** The package watches every item that takes drops. An observer that told which are in sight would cost as much, in every frame. */
  look() {
    if (!this.list.options.scrolls) return;
    const { scrollTop, clientHeight } = this.list.el;
    for (const [{ offsetTop, offsetHeight }, item] of this.items) {
      const isNear = offsetTop + offsetHeight > scrollTop - reach && offsetTop < scrollTop + clientHeight + reach;
      item.droppable.disabled = !isNear && !item.isDragSource;
    }
  }

  /** A list with items takes a drop only where none of them does; an empty one must not lose against its neighbour's. */
  private rank(length: number) {
    this.area.collisionPriority = length ? 0 : undefined;
  }

  private makeItem(element: HTMLElement, record: AnyRecord, index: number) {
    const id = `item ${++made}`;
    const handle = element.querySelector('[data-handle]') ?? undefined;
    const { dragsWholeAfter, scrolls } = this.list.options;
    const disabled = { droppable: !!scrolls };
    const pointer = dragsWholeAfter ? wholeItemSensor(dragsWholeAfter) : handle ? gripSensor() : PointerSensor;
    // What it is called may change, or come later.
    const data = {
      get name() {
        return element.ariaLabel ?? record.displayText;
      },
    };
    return new Sortable(
      {
        id,
        data,
        index,
        element,
        handle,
        sensors: [pointer, KeyboardSensor],
        disabled,
        group: this.id,
        type: this.kind,
        accept: this.kind,
      },
      manager,
    );
  }
}

interface Dragged {
  operation: DragDropManager['dragOperation'];
  canceled?: boolean;
}

/** What a screen reader says while an item is moved: which it is, in which list, and at which place. */
const announcements = {
  dragstart: ({ operation: { source } }: Dragged) => (isSortable(source) ? `${source.data.name} picked up. ${placeOf(source)}` : undefined),
  dragover({ operation: { source, target } }: Dragged) {
    if (!target || target.id === source?.id) return;
    const list = lists.get(String(target.id))?.list;
    return isSortable(target) ? placeOf(target) : list && placeIn(list, isSortable(source) ? placeAfterAll(source.sortable, list) : 0);
  },
  dragend({ operation: { source }, canceled }: Dragged) {
    if (!isSortable(source)) return;
    return canceled ? `${source.data.name} is back where it was.` : `${source.data.name} dropped. ${placeOf(source)}`;
  },
};

const placeOf = ({ group, index }: { group?: string | number; index: number }) => placeIn(lists.get(String(group))?.list, index);
const placeIn = (list: List | undefined, index: number) => `${list?.el.ariaLabel ? `${list.el.ariaLabel}, p` : 'P'}lace ${index + 1}`;

function startManager() {
  const speaking = Accessibility.configure({ announcements });
  const started = new DragDropManager({ plugins: usual => [...usual.filter(plugin => plugin !== Accessibility), speaking] });
  started.monitor.addEventListener('beforedragstart', () => lists.forEach(list => list.look()));
  started.monitor.addEventListener('dragover', ({ operation: { source, target } }) => {
    const over = lists.get(String(target?.id));
    if (over && isSortable(source) && source.group !== over.id) enter(source.sortable, over);
    if (isSortable(source)) requestAnimationFrame(() => followStep(started, source.sortable));
  });
  started.monitor.addEventListener('dragend', ({ operation: { source }, canceled }) => {
    if (isSortable(source)) void settle(started, source.sortable, canceled);
  });
  return started;
}

function enter(item: Sortable, { id, list }: Dragging) {
  list.el.append(item.element!);
  Object.assign(item, { group: id, index: placeAfterAll(item, list) });
}

/** The place behind all others in the list. The list from which the item was taken still has that, too. */
const placeAfterAll = (item: Sortable, list: List) => list.items().filter(({ el }) => el !== item.source).length;

/** Runs after each step of a drag, once the package has put the item in its new place. */
function followStep({ dragOperation }: DragDropManager, { initialGroup, group }: Sortable) {
  if (!dragOperation.status.dragging) return;
  lists.get(String(initialGroup))?.giveAway(group !== initialGroup);
  // An element that is moved loses the focus, and without it a screen reader keeps the next arrow key for itself.
  if (dragOperation.activatorEvent instanceof KeyboardEvent) document.querySelector<HTMLElement>('[aria-grabbed=true]')?.focus();
}

async function settle({ dragOperation }: DragDropManager, item: Sortable, isCancelled: boolean) {
  const { source: element, index } = item; // Until the drag has ended, the item's `element` is the gap that stands for it.
  const isByKeyboard = dragOperation.activatorEvent instanceof KeyboardEvent;
  const from = lists.get(String(item.initialGroup))?.list;
  const to = lists.get(String(item.group))?.list;
  // The item glides to its place first, and must not be taken away under the package's hands.
  while (!dragOperation.status.idle && lists.size) await new Promise(requestAnimationFrame);
  const record = from?.items().find(({ el }) => el === element)?.record;
  if (from && to && record && !isCancelled) from.move(record, to, index);
  from?.render();
  to?.render();
  if (isByKeyboard && to !== from) focusGrip((isCancelled ? from : to)?.viewOf(record)?.el);
}

function focusGrip(item: HTMLElement | undefined) {
  // A new item becomes something to focus only once the package has looked at it.
  requestAnimationFrame(() => requestAnimationFrame(() => (item?.querySelector<HTMLElement>('[data-handle]') ?? item)?.focus()));
}
