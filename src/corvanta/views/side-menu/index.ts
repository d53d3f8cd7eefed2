import right from '@tabler/icons/outline/chevron-right.svg?raw';
import phone from '@tabler/icons/outline/phone-call.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../../lib/config';
import type { RecordOf } from '../../../lib/data';
import { session } from '../../../lib/session';
import { callTo, icon, LightboxRegion, View, type AnyView } from '../../../lib/views';
import { openLink } from '../../links';
import { shared } from '../../state';
import { brandImage } from '../marks';
import './side-menu.css';

interface Options {
  /** The owner's actions. */
  collectionView: AnyView;
  /** The address of the picture beside the name. Without one it is the brand's. */
  logo?: string;
}

/** Slides the resident's menu in. Back, Escape and a tap beside it close it, as does `closeSideMenu`. */
export function sideMenu(options: Options) {
  const model = shared.resident?.related('member_id') ?? session.member;
  const panel = new CorvantaStudentStreamTileMobileSideMenuContainerView({ ...options, model });
  LightboxRegion.show(panel, { title: 'Menu', className: 'side-menu' });
  return panel;
}

export const closeSideMenu = () => LightboxRegion.close();

/** A tap on the picture or the name raises "click:studentstreamsidemenucardclick". */
export class CorvantaStudentStreamTileMobileSideMenuContainerView extends View<Options & { model: RecordOf<'Core.Member'> }> {
  static override className = 'veska-corvanta-student_stream_tile-mobile_side_menu_container-view offcanvas menu app-main-menu';

  override template() {
    const { collectionView, logo, model: member } = this.options;
    return html`
      <button type="button" class="app-main-menu-profile" @click=${this.clickProfile}>
        <i class="property-mark">${logo ? html`<img src=${logo} alt="">` : brandImage()}</i>
        <span>${name(member.get('firstname'), 'First name')} ${name(member.get('lastname'), 'Last name')}</span>
        ${icon(right)}
      </button>
      ${this.place('actions', () => collectionView)}
      ${sosButton()}`;
  }

  private clickProfile() {
    this.trigger('click:studentstreamsidemenucardclick');
  }
}

const name = (text: string | null | undefined, placeholder: string) =>
  html`<b class=${text ? nothing : 'quiet'}>${text || placeholder}</b>`;

/** Somebody in danger must never press it and believe that help is coming: it calls, or it is not there. */
function sosButton() {
  const call = callTo(String(config.emergencyNumber || ''));
  const start = (click: Event) => {
    click.preventDefault();
    void openLink(call); // Followed, the link would do nothing on a tablet, and say nothing.
  };
  return call ? html`<a class="button final app-main-menu-sos" href=${call} @click=${start}>${icon(phone)}SOS</a>` : nothing;
}
