/*
 * Shows a resident's ID card over the whole page, or a short notice to anybody who is not a
 * resident. The route picks the view from shared.resident at the moment it is opened. The card
 * takes the resident as its model but reads property, university and member from shared state, and
 * draws itself again when one of these syncs.
 */
import school from '@tabler/icons/outline/school.svg?raw';
import { html, nothing } from 'lit-html';
import type { RecordOf } from '../../../lib/data';
import { formatDate } from '../../../lib/dates';
import { leavePage, screens, showBars } from '../../../lib/shell';
import { EmptyView, icon, View } from '../../../lib/views';
import { memberPicture, ownMember, shared } from '../../state';
import { ageOf } from '../../values';
import { pictureOf, ProjectIcons, propertyMark } from '../../views';
import './id-card.css';

/** Made to be held up to somebody else. The next page brings its own bars, however this one is left. */
class CorvantaStudentIdCardTileMobileSideMenuIdCardView extends View<{ model: RecordOf<'Corvanta.Student'> }> {
  static override className = 'id-card veska-corvanta-student_id_card_tile-mobile_side_menu_id_card-view';

  override onShow() {
    showBars({ titleBar: false, tabBar: false });
    // They come after their resident, who may have moved house.
    for (const late of [shared.currentProperty, shared.currentUniversities, ownMember()]) this.listenTo(late, 'sync', this.redraw);
  }

  /**
   * Everything is read afresh on each draw and nothing is kept in fields, so a plain redraw is
   * enough to take in late data.
   */
  override template() {
    const resident = this.model;
    const member = resident.related('member_id');
    const photo = pictureOf(member?.related('image'));
    // Missing parts are dropped before joining, so a first name alone has no trailing space, and a
    // missing member gives an empty name.
    const name = [member?.get('firstname'), member?.get('lastname')].filter(Boolean).join(' ');
    // May be undefined, and then the age is left out. The template compares with undefined so that
    // an age of 0 would still be shown.
    const age = ageOf(resident);
    // Undefined until the universities have come, or if the resident has none. The footer is left
    // out until a later redraw finds the name.
    const university = shared.currentUniversities.get(resident.get('university_id'))?.get('name');
    return html`
      <button type="button" class="round veska-corvanta-mobile_side_menu_id_card-element-close_button" aria-label="Close" @click=${leavePage}>
        ${icon(ProjectIcons.iconCloseCircle)}
      </button>
      <article class="veska-pelbrook-id_card-container" translate="no">
        <header><h1 class="veska-pelbrook-id_card-title">Resident ID</h1>${propertyMark(shared.currentProperty)}</header>
        <div class="photo">${photo ? html`<img src=${photo} alt="Photo of ${name}">` : icon(ProjectIcons.iconUser)}</div>
        <dl>
          <div class="who">
            <dt class="only-heard">Name</dt>
            <dd>${name}${age === undefined ? nothing : html`<small>${age} years old</small>`}</dd>
          </div>
          ${fact('Date of Birth', formatDate(resident.get('dob'), 'DD MMMM YYYY'))}
          ${fact('Property', shared.currentProperty.get('name'))}
          ${fact('From:', formatDate(resident.get('lease_start')))}
          ${fact('To:', formatDate(resident.get('lease_end')))}
        </dl>
        ${
          university
            ? html`
          <footer class="veska-corvanta-mobile_side_menu_id_card-element-university">${icon(school)}Studying at ${university}</footer>`
            : nothing
        }
      </article>`;
  }
}

/**
 * A row without a value is left out together with its label, so a missing lease date leaves no
 * empty "From:" on the card.
 */
const fact = (label: string, value?: string | null) => (value ? html`<div><dt>${label}</dt><dd>${value}</dd></div>` : nothing);

export default screens({
  title: 'Resident ID',
  needs: { memberPicture },
  routes: {
    '': () =>
      shared.resident
        ? new CorvantaStudentIdCardTileMobileSideMenuIdCardView({ model: shared.resident })
        : new EmptyView({ text: 'Only residents have a resident ID.', picture: ProjectIcons.iconUser }),
  },
});
