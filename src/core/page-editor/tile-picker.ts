import { html, nothing } from 'lit-html';
import { listOf } from '../../lib/data';
import { isOn, kindOfTile, sentence, words, type Entity, type Id } from '../../lib/entity';
import { inAlphabet } from '../../lib/text';
import { LightboxRegion, View } from '../../lib/views';

interface Offer {
  id: Id;
  slug: string;
  name: string;
  feature: string;
  subject: string;
}

/** The name of a kind of tile without that word: in the editor everything is a tile. */
export const nameOf = ({ label }: Entity) => label.replace(/ Tile$/, '');

/** Answers nothing when the person closes the list. The tiles of the subject `first` head their feature. */
export async function chooseTileType(first?: string) {
  const offers = await offeredTypes();
  return new Promise<Offer | undefined>(resolve => {
    const picker = new TilePicker({ offers, first }).on('choose', (offer: Offer) => {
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
      const entity = kindOfTile(type.attributes);
      if (!entity?.tile || entity.tile.isBlank) return [];
      const subject = sentence(words(entity.subject ?? '').toLowerCase());
      return [{ id: type.id!, slug: entity.tile.slug, name: nameOf(entity), feature: entity.featureName, subject }];
    });
  return offers.sort((a, b) => inAlphabet(a.name, b.name));
}

/** The headings of subjects whose tiles do nothing for the visitors of a page. */
const headings = new Map([
  ['Dashboards', 'Dashboards, for administrators only'],
  ['Questions', 'Questions, for documents only'],
]);

class TilePicker extends View<{ offers: readonly Offer[]; first?: string }> {
  static override className = 'stack tile-picker';

  override template() {
    return groupsOf(this.options.offers, 'feature').map(
      ([feature, offers]) => html`
      <section class="directory" aria-label=${feature}>
        <h3>${feature}</h3>
        ${this.subjects(offers).map(([subject, ofSubject]) => this.shelf(subject, ofSubject))}
      </section>`,
    );
  }

  private subjects(offers: readonly Offer[]) {
    const isLater = ([subject]: readonly [string, ...unknown[]]) => Number(subject !== this.options.first);
    return groupsOf(offers, 'subject').sort((one, other) => isLater(one) - isLater(other));
  }

  private shelf(subject: string, offers: readonly Offer[]) {
    const heading = (this.options.first !== subject && headings.get(subject)) || subject;
    return html`
      ${heading ? html`<h4>${heading}</h4>` : nothing}
      <ul>${offers.map(offer => this.choice(offer))}</ul>`;
  }

  /** Where two features have a tile of one name, each says whose it is; a screen reader hears that from the section. */
  private choice(offer: Offer) {
    const hasNamesake = this.options.offers.some(other => other !== offer && other.name === offer.name);
    return html`
      <li>
        <button type="button" @click=${() => this.trigger('choose', offer)}>${offer.name}</button>
        ${hasNamesake ? html`<small aria-hidden="true">${offer.feature}</small>` : nothing}
      </li>`;
  }
}

const groupsOf = (offers: readonly Offer[], key: 'feature' | 'subject') =>
  [...new Set(offers.map(offer => offer[key]))].sort().map(name => [name, offers.filter(offer => offer[key] === name)] as const);
