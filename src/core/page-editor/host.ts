import { editorHooks, type Placement, type TileAdminOptions } from '../../lib/admin/tiles';
import { vent } from '../../lib/data';
import { TileApplication, tileTypeOf } from '../../lib/shell';
import { LightboxRegion, View } from '../../lib/views';

/** Gives the page what tile administrations expect of a page editor. The lists see to their own drop zones, links and widths. */
export function hostAdministrations(takeInNewTiles: () => void, signal: AbortSignal) {
  window.VESKA.lightbox = { close: LightboxRegion.close };
  for (const hook of editorHooks) window[hook] = hook === 'bindTileAnimations' ? takeInNewTiles : () => {};
  window.navigation?.addEventListener('navigate', stayInEditor, { signal });
}

/** For what shows no form. Resolves when the action has ended, well or badly. */
export async function administer(slug: string, options: TileAdminOptions, placement?: Placement) {
  window.VESKA.pageTile = placement;
  const admin = twinOf(slug, '#veskaLightboxRegion', options);
  await admin.start();
  return admin;
}

export function administerInLightbox(slug: string, options: TileAdminOptions, onClose: () => void) {
  const frame = new View({ className: 'tile-administration' });
  LightboxRegion.show(frame, {
    overlayClose: false,
    onCleanup() {
      vent.trigger('trigger:coreLightboxClose');
      onClose();
    },
  });
  void twinOf(slug, frame.el, options).start();
}

let running: TileApplication | undefined;

/** One at a time: one that has failed, or has nothing more to do, would wait for the lightbox to close. */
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
