/*
 * Builds two panes that edit the same property: one for its colour and logo, one for the button to
 * the community site. The colour is picked with `BrandColour`, a control of its own made of radio
 * buttons, and the chosen value also becomes the ground behind the logo.
 */
import check from '@tabler/icons/outline/check.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { control } from '../../lib/controls';
import { icon } from '../../lib/views';
import { fieldCard } from '../management';
import type { Property } from '../places';
import { colourCollection } from '../values';
import { Pane } from './pane';
import type { Settings } from './settings';

export const brandingPane = ({ property }: Settings) =>
  new Pane<Property>({
    edited: property,
    saved: 'Branding settings saved',
    content(form) {
      // The id of a colour is itself the CSS value. A stored colour that is not in the collection
      // finds nothing, and the logo's card is drawn without a style.
      const colour = colourCollection.find(({ id }) => id === form.draft.get('colour'));
      return html`
        <div class="branding">
          <section class="card"><h2>Colour</h2>${form.field('colour', { control: BrandColour, label: '' })}</section>
          <section class="card" style=${colour ? `--ground-of-logo:${colour.id}` : nothing}>
            <h2>Logo</h2>${form.field('logo', { label: '' })}
          </section>
        </div>`;
    },
  });

export const higherLogicPane = ({ property }: Settings) =>
  new Pane<Property>({
    edited: property,
    saved: 'Higher Logic settings saved',
    content: form =>
      fieldCard(
        'Community site',
        form.field('show_community_button', {
          control: 'Switch',
          label: 'Show "My Community" in the app',
          notes: 'The button on the home screen signs a resident in to the community site.',
        }),
      ),
  });

const BrandColour = control<string>('BrandColour', {
  draw(field) {
    // The browser unticks a radio button by itself when another of the same name is picked. `live`
    // therefore compares with the actual state of the input and not with the value drawn last.
    const swatches = colourCollection.map(
      ({ id, name }) => html`
        <label style="--brand:${id}">
          <input type="radio" name=${field.id} .checked=${live(id === field.value)} @change=${() => field.change(id)}>
          <i>${icon(check)}</i>${name}
        </label>`,
    );
    return html`<div class="brand-colours" role="radiogroup" aria-label="Colour">${swatches}</div>`;
  },
});
