import { Emitter, Queue, recordOf } from '../../../../lib/data';
import { compareIds, type Id, type Row } from '../../../../lib/entity';
import { whileUnderWay } from '../../../../lib/views';
import { inOrder, linksUnder, linksWithin, wholeTree, type Link, type Supermenu } from '../../../menus/link-tree';
import { findByIdRecursive } from '../../../records';

/** The changes to one menu's links, each stored at once. Raises "change" when there is something else to show. */
export class MenuEditing extends Emitter {
  /** The link that was moved last, for those who cannot see where it went. */
  latest?: Link;
  /** Changes go one after the other, so that none is overtaken by an older one. */
  private readonly queue = new Queue();
  /** What the server has, as far as this page knows. */
  private stored!: ReturnType<typeof this.shown>;

  constructor(readonly menu: Supermenu) {
    super();
    this.sort();
  }

  /** The link that stands for a page, at any depth. */
  findInMenu(page: Id) {
    return linksWithin(this.menu).find(link => compareIds(link.get('page_id'), page));
  }

  /** The menu or the link under which this link stands. */
  holderOf(link: Link) {
    return [this.menu, ...linksWithin(this.menu)].find(holder => linksUnder(holder).models.includes(link))!;
  }

  /** A new link appears only once the server has given it an id, so it cannot be dragged or saved again before that. */
  saveLink(link: Link) {
    return this.inTurn(async () => {
      if (!link.id) return this.add(link);
      await link.save();
      findByIdRecursive(linksUnder(this.menu), link.id)?.set(detached(link).attributes, { fromServer: true });
    });
  }

  setActive(link: Link, isActive: boolean) {
    return this.store([[link, { is_active: isActive }]]);
  }

  /** Puts a link among the children of another, or of the menu. `index` counts among the others there. */
  move(link: Link, holder: Supermenu | Link, index: number) {
    linksUnder(this.holderOf(link)).remove(link);
    linksUnder(holder).add(link, { at: index });
    return this.renumber(link);
  }

  /** Numbers the list in which a moved link stands now, and stores the links that this changes. */
  renumber(moved: Link) {
    this.latest = moved;
    const holder = this.holderOf(moved);
    const place = { _page_tile_id: this.menu.id, parent_id: holder === this.menu ? 0 : holder.id };
    const wanted = linksUnder(holder).models.map((link, index): Change => [link, { ...place, order: index + 1 }]);
    const differs = ([link, values]: Change) =>
      Object.entries(values).some(([key, value]) => String(link.attributes[key]) !== String(value));
    return this.store(wanted.filter(differs));
  }

  delete(link: Link) {
    this.latest = undefined;
    return this.inTurn(() => link.destroy());
  }

  /** The screen shows the change at once. */
  private store(changes: readonly Change[]) {
    for (const [link, values] of changes) link.set(values, { fromServer: true });
    this.trigger('change');
    return this.inTurn(async () => {
      // Some go in a form of their own: the flag of a ticked page as true or false.
      const save = ([{ id }, values]: Change) =>
        recordOf('Core.SupermenuLink', { id }).save(values, { suppressSpinner: true, amend: body => ({ ...body, ...values }) });
      const saves = await Promise.allSettled(changes.map(save));
      const refusal = saves.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined;
      if (refusal) throw refusal.reason;
    }, this.shown());
  }

  /** The menu travels with all its top-level links. */
  private async add(link: Link) {
    await recordOf('Core.SupermenuTile', { id: this.menu.id }).save({ _supermenu_links: [link.copy()] }, { suppressSpinner: true });
    await this.reload();
  }

  private async reload() {
    await this.menu.fetch(wholeTree, { suppressSpinner: true });
    this.sort();
  }

  private sort() {
    for (const links of [this.menu, ...linksWithin(this.menu)].map(linksUnder)) links.set(inOrder(links));
    this.stored = this.shown();
  }

  /** Each list of the tree, with its links and their values. */
  private shown() {
    const lists = [this.menu, ...linksWithin(this.menu)].map(linksUnder);
    return lists.map(links => ({ links, models: links.models, rows: links.models.map(link => detached(link).attributes) }));
  }

  private putBack() {
    for (const { links, models, rows } of this.stored) links.set(models).set(rows, { fromServer: true });
  }

  /** After a refusal the screen shows what the server has: a colleague may have deleted the link. Out of its reach, what it had. */
  private inTurn(work: () => Promise<unknown>, shown?: typeof this.stored) {
    const workOrReload = async () => {
      try {
        await work();
        this.stored = shown ?? this.shown();
      } catch (problem) {
        await this.reload().catch(() => this.putBack());
        throw problem;
      }
    };
    return whileUnderWay(this.queue.run(workOrReload)).finally(() => this.trigger('change'));
  }
}

type Change = [link: Link, values: Row];

/** A copy of the link without its children: sent along, their list would undo moves that were made since. */
export function detached({ attributes: { childs: _ids, _childs, ...values } }: Link): Link {
  return recordOf('Core.SupermenuLink').set(values, { fromServer: true });
}
