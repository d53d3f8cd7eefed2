import { html } from 'lit-html';
import { listOf } from '../../lib/data';
import { findEntity, isOn, type Entity, type Id } from '../../lib/entity';
import { LightboxRegion, View } from '../../lib/views';

interface Offer {
  id: Id;
  slug: string;
  name: string;
  feature: string;
}

/** In the editor everything is a tile. */
export const nameOf = ({ label }: Entity) => label.replace(/ Tile$/, '');

/** Answers nothing when the person closes the list. */
export async function chooseTileType() {
  const offers = await offeredTypes();
  return new Promise<Offer | undefined>(resolve => {
    const picker = new TilePicker({ offers }).on('choose', (offer: Offer) => {
      resolve(offer);
      LightboxRegion.close();
    });
    LightboxRegion.show(picker, { title: 'Add a tile', onCleanup: () => resolve(undefined) });
  });
}

/** The kinds that the site allows and this client has. */
async function offeredTypes() {
  const { models } = await listOf('Core.PageTileType').fetch();
  const offers = models
    .filter(type => isOn(type.get('add')))
    .flatMap((type): Offer[] => {
      const entity = findEntity(`${type.get('plugin')}.${type.get('extends')}`);
      return entity?.tile ? [{ id: type.id!, slug: entity.tile.slug, name: nameOf(entity), feature: entity.featureName }] : [];
    });
  return offers.sort((a, b) => a.feature.localeCompare(b.feature) || a.name.localeCompare(b.name));
}

class TilePicker extends View<{ offers: readonly Offer[] }> {
  static override className = 'stack tile-picker';

  override template() {
    const { offers } = this.options;
    return [...new Set(offers.map(({ feature }) => feature))].map(
      feature => html`
      <section class="directory" aria-label=${feature}>
        <h3>${feature}</h3>
        <ul>${offers
          .filter(offer => offer.feature === feature)
          .map(
            offer => html`
          <li><button type="button" @click=${() => this.trigger('choose', offer)}>${offer.name}</button></li>`,
          )}
        </ul>
      </section>`,
    );
  }
}
