import { config } from '../../lib/config';
import { isSignedIn, store, stored } from '../../lib/session';
import { brands, colourCollection } from '../values';
import { shared } from './shared';

/** A property without a known colour has the brand's. */
export function getAndSetCurrentColourForCurrentProperty(state = shared) {
  const { currentProperty: property, defaultColour } = state;
  const colour = colourCollection.find(({ id }) => id === property.get('colour'));
  if (colour) state.currentColourClass = colour.class;
  else if (defaultColour) {
    // A brand's own colour is none of those that a property can choose.
    property.set({ colour: defaultColour as never }, { fromServer: true });
    state.currentColourClass = brands[config.brandName].class; // The property before it may have had another.
  }
  return state.currentColourClass;
}

/** It takes the place of the colour class before it. The portal keeps its own colour: staff look at many properties. */
export function addClassToBody(colourClass?: string) {
  const page = globalThis.document;
  if (!page) return;
  page.body.classList.remove(...colourCollection.map(colour => colour.class));
  if (colourClass) page.body.classList.add(colourClass);
  if (!config.isApp) return;
  const colour = colourCollection.find(known => known.class === colourClass);
  page.documentElement.style.setProperty('--brand', colour?.id ?? null);
  if (colourClass && isSignedIn()) store('colour', colourClass);
}

/** The colour of the app's last run. A house's own comes with the first answers, and each start would show the brand's before it. */
export const lastColourClass = () => (globalThis.document && config.isApp && isSignedIn() ? stored('colour') : null);
