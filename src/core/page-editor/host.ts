import { textsOf } from '../../lib/admin';
import { editorHooks, frameRootOf, type Placement, type TileAdminOptions } from '../../lib/admin/tiles';
import { vent, type AnyRecord } from '../../lib/data';
import type { Entity } from '../../lib/entity';
import { TileApplication, tileTypeOf } from '../../lib/shell';
import { hideMessage, holdWork, LightboxRegion, View } from '../../lib/views';
import { lightbox } from '../../lib/views/feedback/slides';

/** Gives the page what tile administrations expect of a page editor. The lists see to their own drop zones, links and widths. */
export function hostAdministrations(takeInNewTiles: () => void, signal: AbortSignal) {
  window.VESKA.feature ??= 'Core';
  window.VESKA.lightbox = lightbox; // With it a frame closes itself, perhaps before the names for code outside have come.
  for (const hook of editorHooks) window[hook] = hook === 'bindTileAnimations' ? takeInNewTiles : () => {};
  window.navigation?.addEventListener('navigate', stayInEditor, { signal });
}

/** Runs an action of a tile's administration that shows no form. Resolves when it has ended, well or badly. */
export async function administer(slug: string, options: TileAdminOptions, placement?: Placement) {
  window.VESKA.pageTile = placement;
  const admin = twinOf(slug, '#veskaLightboxRegion', options);
  await admin.start();
  return admin;
}

/** `changed`: what the page shows of the tile may be out of date. */
export function administerInLightbox(slug: string, options: TileAdminOptions, changed: () => void) {
  const frame = new View({ className: 'tile-administration' });
  const label = textsOf(tileTypeOf(slug)!.entity!).edit;
  LightboxRegion.show(frame, { label, overlayClose: false, onCleanup: () => vent.trigger('trigger:coreLightboxClose') });
  const admin = twinOf(slug, frame.el, options);
  admin.on('show', ({ model }: { model?: AnyRecord }) => {
    if (!model) return changed(); // No form: the tile may have been deleted meanwhile.
    model.on('sync', changed); // A save may end long after the lightbox was closed.
    frame.el.querySelector<HTMLElement>('[aria-selected=true], input, select, textarea')?.focus();
  });
  void admin.start();
}

/** For a tile whose administration is a page of its own. Resolves when the lightbox has closed. */
export function administerInFrame(entity: Entity, route: string, placement?: Placement) {
  hideMessage();
  window.VESKA.pageTile = placement;
  const frame = new View({ tagName: 'iframe', className: 'tile-frame' });
  const label = `Settings of the ${entity.label.toLowerCase()}`;
  Object.assign(frame.el, { src: frameRootOf(entity) + route, title: label });
  holdWork(frame.el);
  frame.el.addEventListener('load', () => closeAtEscape(frame.el as HTMLIFrameElement));
  return new Promise<void>(onCleanup => LightboxRegion.show(frame, { title: label, overlayClose: false, onCleanup }));
}

/** A key that is pressed in a frame is not heard by the page around it. */
function closeAtEscape({ contentWindow, contentDocument }: HTMLIFrameElement) {
  contentWindow?.addEventListener('keydown', event => {
    const isTaken = event.defaultPrevented || contentDocument?.querySelector('dialog[open]');
    if (event.key === 'Escape' && !isTaken) LightboxRegion.leave();
  });
}

let running: TileApplication | undefined;

/** The administration of a tile, in place of the one before: that one may still be waiting for the lightbox to close. */
function twinOf(slug: string, regionId: HTMLElement | string, options: TileAdminOptions) {
  running?.stop();
  running = new TileApplication(tileTypeOf(`${slug}_admin`)!, { ...options, regionId, tileAppName: `${slug}_admin` });
  return running;
}

/** A tile that sends its visitors on to another page would take the editor along. Only an ended session may do that. */
function stayInEditor(event: NavigateEvent) {
  const { userInitiated, navigationType, destination } = event;
  const isByScript = !userInitiated && (navigationType === 'push' || navigationType === 'replace');
  if (isByScript && !destination.sameDocument && new URL(destination.url).pathname !== '/login') event.preventDefault();
}
