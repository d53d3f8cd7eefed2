/*
 * Offers a person's own account in two tabs: a form with their details, and links for the password
 * page and for signing out. The surroundings can submit the form from outside through save(), as a
 * lightbox with its own save button needs. When the form reports its submission, a message
 * confirms it.
 */
import chevron from '@tabler/icons/outline/chevron-right.svg?raw';
import lock from '@tabler/icons/outline/lock.svg?raw';
import logout from '@tabler/icons/outline/logout.svg?raw';
import { html } from 'lit-html';
import { config } from '../../../lib/config';
import { logoutUser } from '../../../lib/session';
import { icon, showMessage, Tabs, View, type TabsOptions } from '../../../lib/views';
import { PersonalDetailsForm } from './personal-details';
import './account.css';

/** The signed-in person's own account, in the account tile and in the portal's lightbox. */
export class AccountTabs extends Tabs {
  constructor(options: Pick<TabsOptions, 'appRouter' | 'startingTab'>) {
    super({
      ...options,
      className: 'veska-tab-set own-account',
      appRoute: 'properties',
      tabs: [
        { name: 'Account', route: 'account', view: ownDetailsForm },
        { name: 'Settings', route: 'settings', view: SettingsView },
      ],
    });
  }

  /** Answers whether nothing is left unsaved. */
  async save() {
    // Only the details form has something to submit. On any other tab the answer is true at once,
    // so whoever asked may go on and close.
    return !(this.currentView instanceof PersonalDetailsForm) || this.currentView.onSubmit();
  }
}

const ownDetailsForm = () =>
  new PersonalDetailsForm().on('trigger:formSubmit', () => showMessage('success', 'Your details have been updated.'));

class SettingsView extends View {
  static override className = 'card rows';

  override template() {
    return html`
      <a href=${config.isApp ? '#core_user_details_tile' : '/user'}>${icon(lock)}<span>Password and login</span>${icon(chevron)}</a>
      <a href="#logout" @click=${signOut}>${icon(logout)}<span>Sign out</span></a>`;
  }
}

function signOut(click: Event) {
  // Keeps the browser from following the link to #logout while the session is being ended.
  click.preventDefault();
  void logoutUser();
}
