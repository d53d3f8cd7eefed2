import { html, nothing } from 'lit-html';
import { config, settings } from '../../config';
import { serverAddress } from '../../data';
import { authoredMarkup, View } from '../../views';

/** Where the terms that a registration asks about can be read; nothing when the site has none. */
export const termsAddress = () => documentAddress(config.isApp ? config.termsUrl : settings.site_privacy_policy);

/** A path belongs to the site's server, also in the app, whose own origin is the phone. */
export function documentAddress(address?: string) {
  if (!address) return;
  return /^https?:\/\//i.test(address) ? address : serverAddress(`/${address.replace(/^\/+/, '')}`);
}

/** Raises "trigger:accept" or "trigger:decline". */
export class EulaView extends View<{ eula: string; heading?: string }> {
  static override className = 'veska-eula-wrapper';

  override template() {
    const { eula, heading } = this.options;
    return html`
      ${heading ? html`<h2>${heading}</h2>` : nothing}
      <p class="quiet">You must accept this EULA before continuing.</p>
      <div class="veska-eula prose" tabindex="0">${authoredMarkup(eula)}</div>
      <div class="button-group">
        <button type="button" class="button secondary decline" @click=${() => this.trigger('trigger:decline')}>Decline</button>
        <button type="button" class="button accept" @click=${() => this.trigger('trigger:accept')}>Accept</button>
      </div>`;
  }
}
