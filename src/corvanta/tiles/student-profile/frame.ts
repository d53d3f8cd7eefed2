/*
 * Supplies what the profile page and its forms have in common: the person's name, their picture
 * and the title bar of a form. Name and picture are functions, so each draw reads the member as it
 * is then.
 */
import { html } from 'lit-html';
import type { TileApplication } from '../../../lib/shell';
import { avatar, icon } from '../../../lib/views';
import { ownMember } from '../../state';
import { pictureOf, ProjectIcons, type TitleBarOptions } from '../../views';

/**
 * A missing part is dropped, so that no stray space is left beside the other.
 */
export const ownName = () => [ownMember().get('firstname'), ownMember().get('lastname')].filter(Boolean).join(' ');

export const ownPhoto = () =>
  html`<div class="veska-corvanta-student_profile-image-container">${avatar(ownName(), pictureOf(ownMember().related('image')))}</div>`;

/** Back does not return to the form. */
export const backToProfile = (tile: TileApplication) => tile.navigate('', { replace: true });

/** The title bar of a form, with the way back and "Save". */
export const formBar = (tile: TileApplication, title: string, save: () => unknown): TitleBarOptions => ({
  title,
  leftText: icon(ProjectIcons.iconArrowLeft),
  leftLabel: 'Back',
  leftClass: 'leftAction',
  leftAction: () => backToProfile(tile),
  rightText: 'Save',
  rightClass: 'rightAction',
  rightAction: save,
});
