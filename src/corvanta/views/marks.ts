import { html, nothing } from 'lit-html';
import { config } from '../../lib/config';
import type { RecordOf } from '../../lib/data';
import { imageAddress } from '../../lib/files';
import { icon } from '../../lib/views';
import { brands, colourCollection } from '../values';
import defaultProfile from './pictures/default-profile.svg';
import generic from './pictures/generic.svg';
import pelbrook from './pictures/pelbrook.svg';
import quillon from './pictures/quillon.svg';

type Property = RecordOf<'Corvanta.Property'>;

/** The portal is the operator's own, whatever brand the app is built for. */
const brand = () => (config.isApp ? config.brandName : 'PELBROOK');

/** The markup of one element each. */
export const brandImages = {
  PELBROOK: `<img id="pelbrookBrandImage" class="brand-image pelbrook" src="${pelbrook}" alt="">`,
  FENMARCH: `<img class="brand-image generic" src="${generic}" alt="">`,
  QUILLON: `<img class="brand-image quillon" src="${quillon}" alt="">`,
};

export const brandImage = () => (brand() in brandImages ? icon(brandImages[brand()]) : nothing);
export const brandTitle = () => brands[brand()]?.name ?? config.title;

/** The address of the member's picture, else of the default one. */
export const imageSource = (member?: RecordOf<'Core.Member'> | null) => pictureOf(member?.related('image')) ?? defaultProfile;

export const logoSource = (property?: Property | null) => pictureOf(property?.related('logo'));

/** A property's logo on its colour; without a logo, its first letter. */
export function propertyMark(property: Property) {
  const logo = logoSource(property);
  const colour = colourCollection.find(({ id }) => id === property.get('colour'));
  return html`
    <i class="property-mark" aria-hidden="true" style=${colour ? `--brand:${colour.id}` : nothing}>
      ${logo ? html`<img src=${logo} alt="">` : property.displayText.slice(0, 1)}
    </i>`;
}

/** A picture that is picked and not yet stored is its own address. */
export const pictureOf = (image?: RecordOf<'Core.Image'> | null) =>
  image?.get('data') || (image?.get('file') ? imageAddress(image) : undefined);
