/*
 * Runs the create and edit forms of a tile inside a frame, while the tile itself is shown in the
 * parent window. Both routes end in `formFor`, which saves the record, hands the answer to the
 * route's callback and then closes the lightbox around the frame. The callbacks therefore work on
 * `parent.document` and use the parent's own functions to start and stop applications.
 */
import { blank, isMissing, send, type AnyRecord } from '../../data';
import type { Entity, Row } from '../../entity';
import type { TileApplication } from '../../shell';
import { failedFetch, FailedView } from '../../views';
import { eventsOf, textsOf } from '../texts';
import { closeOuterLightbox, elementOf, insertTile, listIdOf, type NewTile } from './editor-page';
import { TileSettingsForm } from './settings-form';

/** The address of the frame's page, in front of its routes. */
export const frameRootOf = ({ featureName, prefix }: Entity) => `/frontend/${featureName}/${prefix}/index/`.toLowerCase();

/** The routes of a tile administration that runs in a frame, and reaches the page editor through the parent window. */
export const framedRoutesOf = (entity: Entity) => ({
  create({ tile }: { tile: TileApplication }) {
    const placement = parent.VESKA.pageTile ?? {};
    const { parent_id, column, content_area_id, order, tile_type_id } = placement;
    const model = blank.record(entity, { _page_tile_id: { parent_id, column, content_area_id, order, tile_type_id } });
    return formFor(model, 'create', tile, saved => {
      const page = parent.document;
      // The list's id may have two parts or three. With parent 12, column 3 and no row, "12-3" is
      // tried first, then "12-3-0".
      const list = page.getElementById(`${parent_id ?? 0}-${column ?? 0}`) ?? page.getElementById(listIdOf(placement));
      const element = insertTile(saved, list, placement, page);
      if (saved.module && element) void parent.VESKA.startTileApp(element);
    });
  },

  async 'edit/:id'({ tile, id }: { tile: TileApplication; id: string }) {
    let stored;
    try {
      stored = await send<Row>('GET', `${entity.urls.admin}/${encodeURIComponent(id)}?expand=all`);
    } catch (problem) {
      // A missing tile gets a view of its own. Other failures go on to the caller.
      if (!isMissing(problem)) throw problem;
      return new FailedView(failedFetch(problem, { back: closeOuterLightbox })); // Above this route lies nothing that could be shown.
    }
    return formFor(blank.record(entity).set(stored, { fromServer: true }), 'edit', tile, ({ page_tile_id }) => {
      const element = elementOf(page_tile_id, parent.document);
      // A tile that is not on the page needs no restart, and the lightbox still closes.
      if (!element) return;
      parent.VESKA.stopTileApp(element);
      void parent.VESKA.startTileApp(element);
    });
  },
});

function formFor(model: AnyRecord, kind: 'create' | 'edit', vent: TileApplication, showOnPage: (saved: NewTile) => void) {
  const { entity } = model;
  async function save(draft: AnyRecord) {
    // If this rejects, nothing below runs: the page stays as it was and the lightbox stays open.
    await draft.save({}, { root: entity.urls.admin, params: { expand: 'all' } });
    parent.VESKA.showMessage('success', textsOf(entity).saved); // In the frame it would go with the lightbox.
    showOnPage(draft.attributes as NewTile);
    closeOuterLightbox();
  }
  const form = new TileSettingsForm({ vent, model, layoutId: entity.prefix, label: textsOf(entity)[kind], kind, hasCancel: true, save });
  return form.on(eventsOf(entity).ofForm(kind, 'Cancel'), closeOuterLightbox);
}
