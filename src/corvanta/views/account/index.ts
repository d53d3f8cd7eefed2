/*
 * Opens the person's own account in a lightbox, once their details have loaded, since the form
 * picks its record while it is being built. A request to save signals closing only if the save
 * succeeds.
 */
import { LightboxRegion } from '../../../lib/views';
import { ownDetails } from '../../state';
import { AccountTabs } from './tabs';

export { PersonalDetailsForm } from './personal-details';
export { AccountTabs };

export async function showAccountSettings() {
  await ownDetails();
  const tabs = new AccountTabs({}).whenDone(LightboxRegion.close);
  tabs.on('trigger:onModalSaved', async () => (await tabs.save()) && tabs.trigger('trigger:onModalClosed'));
  LightboxRegion.show(tabs, {
    modal: true,
    title: 'My account',
    className: 'veska-corvanta-corp-account-settings',
    closeImage: true,
    saveImage: true,
  });
}
