import { html } from 'lit-html';
import { ComboBox } from '../../../../lib/controls';
import { draft, type AnyList, type AnyRecord, type Emitter } from '../../../../lib/data';
import { text, type Entity, type Id } from '../../../../lib/entity';
import { aOrAn, camelCase, tableName, upperCaseFirst } from '../../../../lib/text';
import { reportFailure, View } from '../../../../lib/views';

/** A group's records, or a function that gives them for the record chosen before. Called bare, it gives an empty list of their kind. */
export type Entry = AnyList | ((chosen?: AnyRecord, done?: () => void) => AnyList);

/** Called with the chosen record and a function that draws the later boxes again; for the empty choice, with the box's filter alone. */
export type OnChoice = (chosenOrFilter: AnyRecord, redraw?: () => void) => void;

interface Group {
  entry: Entry;
  entity: Entity;
  offered: AnyList;
  /** What its box shows. A new object makes a new box. */
  shown: { id?: Id };
}

/** One box for each group. A choice narrows the next box and empties those after it. */
export class Selector extends View<{ entries: readonly Entry[]; selected?: AnyRecord; callback?: OnChoice; vent: Emitter }> {
  static override className = 'page-columns';

  private readonly groups = this.options.entries.map((entry): Group => {
    const offered = typeof entry === 'function' ? entry().reset() : entry;
    return { entry, offered, entity: offered.entity, shown: {} };
  });

  override onShow() {
    this.el.addEventListener('click', event => this.mark(event.target as Element));
    this.start().catch(reportFailure);
  }

  override template() {
    return this.groups.map(
      group => html`
      <div class="multiselect-${keyOf(group).toLowerCase()}">${group.entity.display && this.place(group.shown, () => this.box(group))}</div>`,
    );
  }

  /** Changes only what the boxes for this kind of record show: nothing is fetched or reported. */
  display(entity: Entity, id?: Id) {
    for (const group of this.groups) if (group.offered.entity === entity) this.show(group, id);
  }

  private async start() {
    const [first] = this.groups;
    const { selected } = this.options;
    await first?.offered.fetch();
    if (!first || !selected || this.isDestroyed) return;
    this.show(first, selected.id);
    this.choose(first, first.offered.get(selected.id) ?? selected);
  }

  private box(group: Group) {
    const { label, display, featureName } = group.entity;
    const title = upperCaseFirst(camelCase(display!.replaceAll('_', ' _')));
    const box = new ComboBox({
      fieldId: featureName + keyOf(group),
      name: label.toLowerCase(),
      label,
      tooltip: label,
      options: group.offered,
      optionField: display,
      empty: `-- Select ${aOrAn(label)} ${title} --`,
      value: group.shown.id,
    });
    return box.on('trigger:coreComboBoxChange', (id: string) => {
      group.shown.id = id;
      this.choose(group, group.offered.get(id));
    });
  }

  private choose(group: Group, chosen?: AnyRecord) {
    const { callback, vent } = this.options;
    const later = this.groups.slice(this.groups.indexOf(group) + 1);
    if (!chosen || chosen.entity === group.entity) {
      // What the next box offered is only replaced: a function may hand out the same list again.
      for (const other of later.slice(chosen ? 1 : 0)) other.offered.reset();
      for (const other of later) this.show(other);
      if (chosen && later[0]) this.narrow(later[0], group, chosen).catch(reportFailure);
    }
    if (!chosen) callback?.(emptyFilterOf(group));
    else if (callback) callback(chosen, () => later.forEach(other => this.show(other, other.shown.id)));
    else vent.trigger('trigger:multiGroupSelectorFilter', chosen);
  }

  private async narrow(group: Group, before: Group, chosen: AnyRecord) {
    const { entry, entity } = group;
    if (typeof entry === 'function') {
      group.offered = entry(chosen, () => this.show(group, group.shown.id));
      return;
    }
    const params = { ...entry.query.params, [`${entity.prefix}_${tableName(chosen.entity.label)}_id`]: chosen.id };
    await entry.fetch({ ...entry.query, params });
    if (!before.shown.id) entry.reset(); // The choice was taken back while its records were on their way.
  }

  private show(group: Group, id?: Id) {
    group.shown = { id };
    this.redraw();
  }

  private mark(clicked: Element) {
    if (!clicked.matches('select')) return;
    for (const box of this.el.querySelectorAll('select')) box.classList.toggle('multi-group-selected', box === clicked);
  }
}

const keyOf = ({ entity }: Group) => entity.label.replaceAll(' ', '-');

function emptyFilterOf({ entity }: Group) {
  const name = entity.label.toLowerCase();
  return draft('Filter', { fields: { [name]: text({ initial: '' }) } });
}
