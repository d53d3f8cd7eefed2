import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import { session } from '../../../lib/session';
import { addressHistory, leavePage, showBars, type TileApplication } from '../../../lib/shell';
import { avatar, icon, type AnyView } from '../../../lib/views';
import { shared } from '../../state';
import { CorvantaStudentStreamTileTopMenu1View, pictureOf, ProjectIcons } from '../../views';

export const ownMember = () => shared.member ?? session.member;

export const ownName = () => [ownMember().get('firstname'), ownMember().get('lastname')].filter(Boolean).join(' ');

export const ownPhoto = () =>
  html`<div class="veska-corvanta-student_profile-image-container">${avatar(ownName(), pictureOf(ownMember().related('image')))}</div>`;

/** Steps back where the profile was the page before, so that the device's Back does not return to the form. */
export function backToProfile(tile: TileApplication) {
  if (config.isApp && addressHistory.savedStates.at(-2) === tile.slug) leavePage();
  else tile.navigate('', { replace: true });
}

/** The title bar of a form, with the way back and "Save". A page of the portal has no such bar, and places it above the form. */
export function formBar(tile: TileApplication, title: string, save: () => unknown) {
  const titleBar = () =>
    new CorvantaStudentStreamTileTopMenu1View({
      title,
      leftText: icon(ProjectIcons.iconArrowLeft),
      leftLabel: 'Back',
      leftClass: 'leftAction',
      leftAction: () => backToProfile(tile),
      rightText: 'Save',
      rightClass: 'rightAction',
      rightAction: save,
    });
  return {
    show: () => tile.isPage && showBars({ titleBar: titleBar(), tabBar: false }),
    placeIn: (screen: AnyView) => (tile.isPage ? nothing : html`<div class="veska-title-bar">${screen.place('bar', titleBar)}</div>`),
  };
}
