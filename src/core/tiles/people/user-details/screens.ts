/*
 * Loads the tile's switches and the member of the signed-in user, and shows a form whose parts
 * follow those switches. The address is saved here, apart from the other details, and the form can
 * ask through isAddressSaved how that save ended.
 */
import { recordOf, type AnyRecord } from '../../../../lib/data';
import { refreshMember, session } from '../../../../lib/session';
import { screens, signedIn, type Given, type TileApplication } from '../../../../lib/shell';
import { busy, EmptyView, showMessage } from '../../../../lib/views';
import { CoreUpdateUserForm } from './update-user-form';

const needs = {
  settings: (tile: TileApplication) => tile.record('Core.UserDetailsTile'),
  member() {
    // Comes first, because the next line reads the id of the session's user.
    signedIn();
    return recordOf('Core.Member').fetch({ where: { user_id: session.user.id }, expand: ['image', 'member_addresss'] });
  },
};

export default screens({ title: 'Your Details', needs, routes: { '': showDetails } });

function showDetails({ settings, member }: Given<typeof needs>) {
  if (!member.id) return new EmptyView({ text: 'This login has no details to update.' });
  // Starts as true, so that an address nobody submitted doesn't count as unsaved.
  let savingAddress = Promise.resolve(true);
  const form = new CoreUpdateUserForm({
    model: member,
    displayEmail: !!settings.get('show_email'),
    displayPhone: !!settings.get('show_phone'),
    displayPassword: !!settings.get('show_password'),
    displayAddress: !!settings.get('show_address'),
    displayImage: !!settings.get('show_image'),
    displayEntityFields: !!settings.get('show_entity_fields'),
    displayExtraMemberFields: !!settings.get('show_other_member_fields'),
    displayLogout: !!settings.get('show_logout'),
    // A function, because the promise is replaced at each submit; passed as a value, the form
    // would keep the first one.
    isAddressSaved: () => savingAddress,
  });
  form.on('trigger:coreMemberAddressSubmit', (address: AnyRecord) => {
    savingAddress = busy(undefined, async () => {
      await address.save();
      showMessage('success', 'Your address has been saved.');
      // Reached only after the save went through. If busy yields undefined instead, Boolean turns
      // it into false.
      return true;
    }).then(Boolean);
  });
  // With another one picked, the refused address is given up.
  form.on('trigger:coreMemberAddressSelect', () => {
    savingAddress = Promise.resolve(true);
  });
  return form.on('trigger:coreMemberSubmit', () => {
    showMessage('success', 'Your details have been updated.');
    void busy(undefined, refreshMember);
  });
}
