import { blank, vent, type AnyRecord, type SaveOptions } from '../../data';
import { allEntities, withNewParts, type Entity, type Id, type Row } from '../../entity';
import { screens, type TileApplication } from '../../shell';
import { hideMessage, reportFailure, showMessage } from '../../views';
import '../admin.css';
import { extensionOf } from '../extension';
import { expandsOf } from '../form-layout';
import { ownFormAt } from '../own-form';
import { eventsOf, textsOf } from '../texts';
import { closeLightbox, putOnPage, restartOnPage, takeOffPage, type NewTile, type Placement } from './editor-page';
import type { TileAdminExtension } from './extension';
import { framedRoutesOf } from './framed';
import { TileSettingsForm } from './settings-form';

/** What the page editor starts it with, beside its region. Without an action it waits for events on its own bus. */
export interface TileAdminOptions {
  action?: 'create' | 'edit' | 'duplicate';
  /** The id of the tile's own record. */
  id?: Id;
  /** Values of a new record. */
  initialOptions?: Row;
  /** The name of a new slide. */
  name?: string;
  /** The path under which a feature offers a form in place of the generated one. */
  customEditView?: string;
}

/** Create, edit, duplicate and delete for one kind of tile, as the screens of that tile's twin in the page editor. */
export const tileAdministrationOf = (entity: Entity) =>
  screens({
    needs: { admin: async (tile: TileApplication) => new TileAdministration(entity, tile, await extensionOf<TileAdminExtension>(entity)) },
    start: ({ admin }) => admin.start(),
    routes: { '': ({ admin }) => admin.firstScreen(), ...((entity.tile!.isFramed ? framedRoutesOf(entity) : {}) as {}) },
  });

class TileAdministration {
  private readonly options;
  private readonly texts;
  private readonly events;

  constructor(
    private readonly entity: Entity,
    private readonly tile: TileApplication,
    private readonly extension: TileAdminExtension,
  ) {
    this.options = tile.options as TileAdminOptions;
    this.texts = textsOf(entity);
    this.events = eventsOf(entity);
  }

  private get expands() {
    return this.extension.expand ?? expandsOf(this.entity);
  }

  async start() {
    const {
      tile,
      events,
      options: { action, id },
    } = this;
    tile.listenTo(vent, 'trigger:coreLightboxClose', () => tile.stop());
    tile.on(events.create, () => attempt(() => this.create()));
    tile.on(events.showEdit, (other: Id) => attempt(async () => tile.show(await this.editForm(other))));
    tile.on(events.delete, (record: AnyRecord) => attempt(() => this.delete(record)));
    tile.on(events.deleteMultiple, (ids: Id[]) => attempt(() => this.deleteMultiple(ids)));

    if (action === 'create') await attempt(() => this.create());
    if (action === 'duplicate') await attempt(() => this.duplicate(id!));
  }

  firstScreen() {
    const { action, id } = this.options;
    if (action !== 'edit') return;
    hideMessage();
    return this.editForm(id!);
  }

  /** There is no form: a tile is saved as it is placed, and changed afterwards. */
  private create() {
    const placement = placementOf(window.VESKA.pageTile ?? {});
    const box = this.entity.tile!.isBuilder && { padding: 0 };
    const about = this.entity.question && this.entity.fields.feature && { feature: window.VESKA.feature ?? null };
    const settings = {
      ...this.options.initialOptions,
      ...this.entity.tile!.createValues,
      ...this.extension.initial?.(this.options),
      ...about,
    };
    return this.add(blank.record(this.entity, { ...settings, _page_tile_id: { ...placement, ...box } }), placement);
  }

  private async duplicate(id: Id) {
    const expand = ['page_tile_id', 'children', ...this.expands];
    const source = await blank.record(this.entity, { id }).fetch({ expand: [...new Set(expand)], params: { action: 'duplicate' } });
    const { id: _id, page_tile_id: _placedBy, _page_tile_id: original, ...settings } = withNewParts(this.entity, source.attributes);
    const { children: _ids, _children, ...box } = original;
    const order = Number.parseInt(original.order) + 1 || null;
    const pageTile = { ...box, id: null, order: this.entity.tile!.copyKeepsOrder ? original.order : order };
    const { content_area_id: _area, ...place } = placementOf({ ...pageTile, order });
    Object.assign((window.VESKA.pageTile ??= {}), place);
    // Taken over as it was stored, so that nothing in it has to follow today's rules.
    const copy = blank.record(this.entity).set({ ...settings, _page_tile_id: pageTile }, { fromServer: true });
    // Lists of others' records go along too, though nothing was changed in them.
    const lists = this.entity.relations.filter(({ field }) => field.kind === 'many' && !field.owned && !field.attached && !field.copied);
    const shared = Object.fromEntries(lists.flatMap(({ key, held }) => [key, held]).map(name => [name, settings[name]]));
    const amend = (body: Row) => ({ ...body, ...shared, _page_tile_id: { ...body._page_tile_id, _children: _children?.map(unstored) } });
    await this.add(copy, place, { amend });
  }

  private async add(record: AnyRecord, placement: Placement, options?: SaveOptions) {
    if (!record.isValid()) return showMessage('alert', 'Unable to add tile!');
    await record.save({}, options);
    if (record.id && this.extension.afterCreate && this.extension.afterCreate(record) !== false) return;
    // From here on the record's "html" is the tile's element, also where it has a setting of that name: it is never saved again.
    putOnPage(record.attributes as NewTile, placement);
    this.tile.stop();
  }

  private async editForm(id: Id) {
    const { entity, events, tile } = this;
    const model = await blank.record(entity, { id }).fetch({ expand: this.expands });
    const options = { vent: tile, model, layoutId: entity.prefix, label: this.texts.edit };
    const fields = await this.extension.fields?.(model);
    const own = await ownFormAt(this.options.customEditView, 'edit', options, { save: () => this.save(model), cancel: closeLightbox });
    if (own) return own;
    const { extension } = this;
    const form = new TileSettingsForm({ ...options, fields, extension, hasCancel: extension.hasCancel, save: draft => this.save(draft) });
    return form.on(events.ofForm('edit', 'Cancel'), closeLightbox);
  }

  private async save(record: AnyRecord) {
    await record.save({}, { expand: expandsOf(this.entity) });
    this.extension.afterEdit?.(record);
    showMessage('success', this.texts.saved);
    await this.endEdit(record);
  }

  private async endEdit(record: AnyRecord) {
    restartOnPage(record.get('page_tile_id') as Id);
    const owner = this.entity.question || this.extension.savesOwner ? window.VESKA.hasQuestionEntity : undefined;
    try {
      await owner?.save();
    } catch (problem) {
      return reportFailure(problem);
    }
    // Somebody who did not wait for the answer may have another tile's form open by now.
    if (this.tile.region.currentView) closeLightbox();
  }

  private async delete(record: AnyRecord) {
    await record.destroy();
    takeOffPage(this.entity, [record.id!]);
    showMessage('success', this.texts.deletedOne);
    vent.trigger(this.events.deleted);
  }

  private async deleteMultiple(ids: readonly Id[]) {
    await blank.pagedList(this.entity).deleteMultiple(ids);
    takeOffPage(this.entity, ids);
    showMessage('success', this.texts.deletedSeveral);
  }
}

function attempt(work: () => Promise<void>) {
  hideMessage();
  return work().catch(reportFailure);
}

const placementOf = ({ parent_id, column, row, content_area_id, order, tile_type_id }: Placement): Placement => ({
  parent_id,
  column,
  row,
  content_area_id,
  order,
  tile_type_id,
});

/**
 * A placed tile and its settings as they came, without their ids and that of the tile that they stand in:
 * by those a server would take them out of the original, or put the copies there, too.
 */
function unstored({ _question, children: _ids, _children, ...tile }: Row): Row {
  return {
    ...tile,
    id: null,
    parent_id: null,
    ...(_children && { _children: _children.map(unstored) }),
    ...(_question && { _question: { ...withNewPartsOfAnyKind(_question), id: null, page_tile_id: null } }),
  };
}

/** Not every server says of what kind a question is. Its parts have the same names in all kinds. */
const withNewPartsOfAnyKind = (question: Row) =>
  allEntities().reduce((row, kind) => (kind.question ? withNewParts(kind, row) : row), question);
