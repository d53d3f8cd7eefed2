import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { recordOf, type AnyRecord, type Emitter } from '../../data';
import { busy, showMessage, View, type AnyView } from '../../views';
import { session } from '../session';
import { documentAddress } from './agreements';
import { landingPage, type Redirect } from './redirect';
import { hasAgreed } from './registration';
import { AccountScreen } from './screen';

/** For a place that is only for the people of some groups, who may have to register for it and be approved. */
export interface GroupOptions {
  region: { show(view: AnyView): unknown };
  /** Where the browser goes after a login on the web. */
  redirect?: Redirect;
  /** The groups that a person must all be in, with their names as the values. */
  groups_membership?: { [key: string]: string };
  /** Saving it registers the person for the groups. */
  model?: AnyRecord;
  /** The field of `model` that is empty or 0 until the registration is approved. */
  activation_attribute?: string;
  register_automatically?: boolean;
  terms_and_conditions?: string;
  registration_title?: string;
  registration_message?: string;
  activation_title?: string;
  activation_message?: string;
}

export function checkUserGroups({ groups_membership = {} }: Pick<GroupOptions, 'groups_membership'>) {
  const required = Object.values(groups_membership);
  const held = new Set(required.filter(name => session.groups.some(group => group.name === name)));
  return held.size === required.length;
}

/** What somebody who is logged in already comes to see. */
export function admitUser(options: GroupOptions, vent: Emitter) {
  const { region, redirect, model, activation_attribute } = options;
  if (!checkUserGroups(options)) return offerRegistration(options, vent);
  const isApproved = !model || !activation_attribute || model.get(activation_attribute);
  if (!isApproved) region.show(new GroupActivationView({ viewOptions: options }));
  else if (redirect && !config.isApp) void landingPage(redirect, session.groups).then(address => location.assign(address));
  else vent.trigger('trigger:userLogin:onUserLoggedInAndInGroups');
}

export async function registerForGroups(record: AnyRecord) {
  if (!hasAgreed(record)) return;
  // Only a new page brings the groups that the person is in now.
  await record.save().then(
    () => location.reload(),
    () => showMessage('error', 'Unable to save your account. Please try again'),
  );
}

function offerRegistration(options: GroupOptions, vent: Emitter) {
  vent.trigger('trigger:userLogin:onUserLoggedInAndNotInGroups');
  const view = new GroupRegistrationView({
    model: options.model ?? recordOf('Core.User'),
    viewOptions: { ...options, register_automatically: options.register_automatically && !!options.model },
  });
  view.on('trigger:onGroupRegisterButtonClick', (record, button) => busy(button, () => registerForGroups(record)));
  options.region.show(view);
}

export class GroupRegistrationView extends AccountScreen<{ viewOptions: GroupOptions }> {
  static override className = 'card account-card';
  readonly formId = 'GroupRegistrationTile';

  override template() {
    const { registration_title, registration_message, register_automatically, terms_and_conditions } = this.options.viewOptions;
    return html`
      <form id=${this.formId} class="veska-form" @submit=${(event: Event) => this.submit(event, 'trigger:onGroupRegisterButtonClick')}>
        <h2>${registration_title || 'Registration'}</h2>
        <p>${registration_message || 'Please agree to the Terms and Conditions and click Register to create your account'}</p>
        ${
          register_automatically
            ? html`
          ${this.termsBox(documentAddress(terms_and_conditions), 'GroupRegistrationTileTCs')}
          <button class="button veska-submit-button">Register</button>`
            : nothing
        }
      </form>`;
  }
}

export class GroupActivationView extends View<{ viewOptions: GroupOptions }> {
  static override className = 'card account-card stack';

  override template() {
    const { activation_title, activation_message } = this.options.viewOptions;
    const waiting = 'You have successfully created your account, but it needs to be approved by the administrator.';
    const usual = html`${waiting}<br>We'll come back to you shortly.`;
    return html`<h2>${activation_title || 'Congratulations'}</h2><p>${activation_message || usual}</p>`;
  }
}
