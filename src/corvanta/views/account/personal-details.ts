/*
 * Lets people edit their own name, email and picture, and their phone where the caller asks for
 * it. The form holds a draft of the person's record, while its fields are bound to the member
 * found through that draft. Saving has a fixed order: the picture is settled, then resized, then
 * the account is saved, and last the session's member is refreshed.
 */
import { html } from 'lit-html';
import { Form } from '../../../lib/controls';
import type { AnyRecord } from '../../../lib/data';
import { getLogger } from '../../../lib/log';
import { refreshMember, session } from '../../../lib/session';
import { alert, reportFailure } from '../../../lib/views';
import { imageResize } from '../../posts/image-resize';
import { expandCoreMemberName, memberOf } from '../../records/members';
import { fetchMemberPicture, shared } from '../../state';
import { EmbeddedImage } from '../embedded-image/embedded-image';
import './account.css';

const usualFields = { firstname: 'First name', lastname: 'Last name', email: 'Email' };

/** The details are the member's, and travel with the person's own record. Who has no role has only the member. */
export class PersonalDetailsForm extends Form<AnyRecord> {
  constructor({ withPhone = false, saveLabel = 'Update' }: { withPhone?: boolean; saveLabel?: string | false } = {}) {
    // Shared by two closures: the layout sets it when it builds the picture field, and save reads
    // it later. A field of the class wouldn't do, because `this` can't be touched before super()
    // has returned.
    let picture: EmbeddedImage | undefined;
    const pictureOf = (model: AnyRecord) => (picture = new EmbeddedImage({ model, attributeName: 'image', noTitle: true }));
    super({
      model: shared.currentUser ?? session.member,
      formId: 'CorvantaAccountSettingTilePersonalDetails',
      className: 'card',
      saveLabel,
      cancelLabel: false,
      content: form => layout(form, withPhone ? { ...usualFields, phone: 'Phone' } : usualFields, pictureOf),
      async save(account) {
        await picture?.settle();
        const photo = memberOf(account)?.related('image');
        if (photo) await imageResize(photo); // Every list shows people by it, and as a phone takes it, it has megabytes.
        return accountDetailsSaved(account);
      },
    });
  }
}

function layout(form: Form<AnyRecord>, fields: { [name: string]: string }, pictureOf: (member: AnyRecord) => EmbeddedImage) {
  const member = memberOf(form.draft)!;
  return html`
    <div class="veska-corvanta-corp_portal_tile-personal_details-wrapper">
      <div class="veska-corvanta-personal_details-image">${form.field('image', { view: pictureOf }, member)}</div>
      <div class="veska-form veska-corvanta-personal_details-info">
        ${Object.entries(fields).map(([name, label]) => form.field(name, { label, placeholder: label }, member))}
      </div>
    </div>`;
}

async function accountDetailsSaved(account: AnyRecord) {
  if (shared.currentUser && !shared.resident) expandCoreMemberName(account); // Lists name staff by it.
  try {
    await account.save({}, { expand: [account === memberOf(account) ? 'image' : 'member_id'] });
    const member = memberOf(account)!;
    // Where the account is not itself the member, the save expands the member but not the picture
    // behind it. The picture may then be no more than an id, and is fetched separately.
    if (member.get('image') && !member.related('image')) await fetchMemberPicture(member);
    getLogger('VESKA').debug('Corporate Manager saved');
  } catch (problem) {
    void alert('user details not saved', { title: 'error' });
    // Thrown again so that the caller's save fails too, and the refresh below is not reached.
    throw problem;
  }
  // The details are stored by now, so a failed refresh is reported without making the save fail.
  await refreshMember().catch(reportFailure); // The rest of the page names them by the session's member.
}
