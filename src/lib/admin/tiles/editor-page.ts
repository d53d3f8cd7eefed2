import type { AnyRecord } from '../../data';
import type { Entity, Id } from '../../entity';
import { destroyContentArea, renderContentArea, startTileApp, stopTileApp } from '../../shell';
import { LightboxRegion } from '../../views';

/** Where a new tile goes. An `order` of 1 is the first place in its list; without one it comes last. */
export interface Placement {
  parent_id?: Id | null;
  column?: Id | null;
  row?: Id | null;
  content_area_id?: Id | null;
  order?: Id | null;
  tile_type_id?: Id | null;
}

/** What the server adds to its answer about a new tile. */
export interface NewTile {
  page_tile_id: Id;
  /** The tile's markup. */
  html?: string;
  /** Scripts for the head of the page. */
  js?: string;
  /** Set where the tile has an application to start. */
  module?: unknown;
  /** Set where the tile holds other tiles. */
  children?: unknown;
}

/** Global functions of the page editor that fit a new tile in, in the order in which they are called. */
export const editorHooks = ['bindTileAnimations', 'bindImportAreas', 'linkListAreas', 'makeResizable'] as const;

declare global {
  interface Window extends Partial<Record<(typeof editorHooks)[number], () => void>> {}
}

declare module '../../shell/start' {
  interface SetByPage {
    pageTile?: Placement;
    /** The feature whose records a new question is about. */
    feature?: string;
    /** The record that the edited questions belong to, such as a version of a document. */
    hasQuestionEntity?: AnyRecord;
  }
}

export const listIdOf = ({ parent_id, column, row }: Placement) => [parent_id, column, row].map(part => part ?? 0).join('-');

export function putOnPage(tile: NewTile, placement: Placement) {
  const element = insertTile(tile, document.getElementById(listIdOf(placement)), placement, document);
  if (tile.module && element) void startTileApp(element);
  // Before the editor is called: it may take the element away, and would leave these running.
  if (tile.children && element) void renderContentArea(element);
  for (const hook of editorHooks) window[hook]?.();
  document.getElementById('veskaLightboxRegion')?.replaceChildren();
}

/** Adds a new tile's scripts to the editor's page and its markup to a list there. Returns its element. */
export function insertTile({ page_tile_id, html = '', js }: NewTile, list: Element | null, { order }: Placement, page: Document) {
  if (js) page.head.append(page.createRange().createContextualFragment(js));
  const successor = list?.children[Number(order) - 1];
  if (successor) successor.insertAdjacentHTML('beforebegin', html);
  else list?.insertAdjacentHTML('beforeend', html);
  return elementOf(page_tile_id, page);
}

export function restartOnPage(pageTile: Id) {
  const element = elementOf(pageTile);
  if (!element) return;
  stopTileApp(element);
  void startTileApp(element);
}

export function takeOffPage({ tile }: Entity, ids: readonly Id[]) {
  for (const element of document.querySelectorAll<HTMLElement>(`.veska-tile[data-tile-type="${tile!.slug}"]`)) {
    if (!ids.map(String).includes(element.dataset.featureTileId!)) continue;
    destroyContentArea(element);
    stopTileApp(element);
    element.remove();
  }
}

/** Closes the lightbox that an administration is in: that of the page editor, which may bring its own. */
export const closeLightbox = () => (window.VESKA.lightbox ?? LightboxRegion).close();

/** The same where the administration may run in a frame inside it. Without one, `parent` is this page. */
export const closeOuterLightbox = () => (parent === window ? closeLightbox() : parent.VESKA.lightbox?.close());

export const elementOf = (pageTile: Id, page = document) => page.getElementById(`veskaTile${pageTile}`);
