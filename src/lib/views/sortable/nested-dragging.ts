import { DragDropManager, Draggable, Feedback } from '@dnd-kit/dom';
import type { SortableCompositeView } from '.';
import { gripSensor } from './sensors';

type List = SortableCompositeView<any>; // Connected lists hold the same kind of record; only their screen knows which.

const lists = new Set<List>();
let manager: DragDropManager | undefined;
let made = 0;

/**
 * Makes the items of a list draggable among lists that stand in one another. Only a line shows where the item would land:
 * if its neighbours made room, the list that one aims at would slide away from under the pointer.
 * An element marked `data-drop-area` around a list takes drops for it.
 */
export class Dragging {
  private readonly items = new Map<HTMLElement, Draggable>();

  constructor(private readonly list: List) {
    manager ??= startManager();
    lists.add(list);
    this.follow();
  }

  follow() {
    const shown = this.list.items();
    const elements = new Set(shown.map(({ el }) => el));
    for (const [el, item] of this.items) {
      if (elements.has(el)) continue;
      item.destroy();
      this.items.delete(el);
    }
    for (const { record, el: element } of shown) {
      if (this.items.has(element)) continue;
      const id = `${element.ariaLabel ?? record.displayText} (${++made})`;
      const handle = element.querySelector('[data-handle]') ?? undefined;
      this.items.set(element, new Draggable({ id, element, handle, sensors: [gripSensor()] }, manager));
    }
  }

  destroy() {
    for (const item of this.items.values()) item.destroy();
    lists.delete(this.list);
    if (lists.size) return;
    manager?.destroy();
    manager = undefined;
  }
}

function startManager() {
  const started = new DragDropManager({ plugins: usual => [...usual, Feedback.configure({ dropAnimation: null })] });
  started.monitor.addEventListener('dragstart', ({ operation: { source } }) => void carry(started, source!.element!));
  return started;
}

async function carry({ dragOperation, monitor }: DragDropManager, element: Element) {
  const from = [...lists].find(list => list.el === element.parentElement);
  const record = from?.items().find(({ el }) => el === element)?.record;
  if (!from || !record) return;
  const line = Object.assign(document.createElement('li'), { className: `drop-line ${from.options.placeholderClass ?? ''}` });
  const aim = () => placeAt(dragOperation.position.current, element, from);
  let target: ReturnType<typeof placeAt>;
  const stopListening = monitor.addEventListener('dragend', ({ canceled }) => (target = canceled ? undefined : aim()));

  // In every frame, since the page may scroll under a pointer that stands still.
  while (!dragOperation.status.idle && lists.size) {
    if (dragOperation.status.dragging) mark(line, aim());
    await new Promise(requestAnimationFrame);
  }
  stopListening();
  line.remove();
  if (target && !from.isDestroyed && !target.list.isDestroyed) from.move(record, target.list, target.position);
}

/** The innermost list under the pointer, and the place among its other items. The lists inside the dragged item take nothing. */
function placeAt({ x, y }: { x: number; y: number }, dragged: Element, from: List) {
  const under = [...lists].filter(({ el, options }) => {
    const { left, right, top, bottom } = (el.parentElement?.matches('[data-drop-area]') ? el.parentElement : el).getBoundingClientRect();
    return options.connectWith === from.options.connectWith && !dragged.contains(el) && x >= left && x <= right && y >= top && y <= bottom;
  });
  const list = under.find(outer => !under.some(inner => inner !== outer && outer.el.contains(inner.el)));
  if (!list) return;
  const others = list.items().flatMap(({ el }) => (el === dragged ? [] : el.getBoundingClientRect()));
  const position = others.filter(({ top, height }) => y > top + height / 2).length;
  const { top, bottom } = list.el.getBoundingClientRect();
  return { list, position, offset: (others[position]?.top ?? others.at(-1)?.bottom ?? bottom) - top };
}

function mark(line: HTMLElement, place: ReturnType<typeof placeAt>) {
  if (!place) return line.remove();
  if (line.parentElement !== place.list.el) place.list.el.append(line);
  line.style.top = `${place.offset}px`;
}
