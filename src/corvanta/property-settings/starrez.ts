/*
 * Draws the pane for a property's StarRez sync and portal. Both cards are drawn from the form's
 * draft, and `synchronisation` offers either a button to enable the sync or the fields for site
 * and category. The category's name is no field of the property: `Category` asks the server for it
 * and keeps it in a draft of its own, which the form only displays.
 */
import { html, nothing } from 'lit-html';
import { fieldView, type Form } from '../../lib/controls';
import { action, draft } from '../../lib/data';
import { text } from '../../lib/entity';
import { fieldCard } from '../management';
import type { Property } from '../places';
import { flagButton, Pane, statusLine } from './pane';
import type { Settings } from './settings';

const getCategory = action<{ category: number; site: string }>({
  method: 'GET',
  path: '/custom/corvanta/corvantaproperty/getCategory/:category/:site',
  suppressSpinner: true,
});

const takeOver = html`<p class="notes">With the sync, residents are added by StarRez alone, and only an administrator can switch the sync off.</p>`;

export function starrezPane(settings: Settings) {
  const { property } = settings;
  const category = new Category();
  const portal = { name: 'show_starrez_section', what: 'the Starrez Portal in the APP' } as const;
  return new Pane<Property>({
    edited: property,
    saved: 'StarRez sync settings saved',
    // Without a time of its last sync, the server fetches everything anew.
    save: () => property.save({ last_sync_time: null }),
    setByButton: ['sync_with_starrez'],
    // Not awaited: a failed lookup is caught inside and ends as a text in the name field.
    follow: edited => void category.fetchCategoryName(edited),
    content: form => [
      fieldCard('Synchronisation', synchronisation(form, settings, category), form.draft.get('sync_with_starrez') ? takeOver : nothing),
      fieldCard('Portal', statusLine('Enable Starrez Portal in the APP:', form.draft.get(portal.name), flagButton(property, form, portal))),
    ],
  });
}

function synchronisation(form: Form<Property>, { starrezDomains }: Settings, category: Category) {
  function enable() {
    // This changes the draft alone, and saving stays a separate step. The site's field exists only
    // once the form is drawn with the sync on, so `render` must come before the focus.
    form.draft.set({ sync_with_starrez: 1 });
    form.render().control('starrez_domain')?.focus();
  }
  if (!form.draft.get('sync_with_starrez')) {
    return statusLine('StarRez Sync:', false, html`<button type="button" class="button small secondary" @click=${enable}>Enable</button>`);
  }
  const width = 'medium-4';
  // Only the names: a chosen record would travel inside the property, with its token.
  const options = starrezDomains.models.map(site => site.text('subdomain'));
  // Leaves the site null, with which `EditedProperty.save` refuses to start the sync.
  const empty = { value: null, option: 'Please select a starrez site' };
  const fields = form.fields({
    starrez_domain: { control: 'ComboBox', options, empty, fieldId: 'starrezDomain', width },
    category: { fieldId: 'category', width },
    categoryName: { view: () => fieldView(category.shown, 'categoryName', { fieldId: 'categoryName', disabled: true }), width },
  });
  return [statusLine('StarRez Sync:', true, nothing), fields];
}

/** What StarRez calls the category that the property names. */
class Category {
  readonly shown = draft('Category', { fields: { categoryName: text({ label: 'Category Name' }) } });
  private asked?: object;

  async fetchCategoryName(property: Property) {
    // The field holds text: "12" becomes 12, while an empty one becomes NaN and, like 0 or a
    // missing site, ends the lookup below.
    const asked = { category: parseInt(property.text('category')), site: property.text('starrez_domain') };
    if (!asked.category || !asked.site) return;
    this.asked = asked;
    this.shown.set({ categoryName: 'Fetching...' });
    const name = await getCategory(asked).catch(() => undefined);
    // Compares the objects themselves, not their contents. If 12 is asked for and then 15, a late
    // answer for 12 finds `this.asked` replaced and is dropped.
    if (asked === this.asked) this.shown.set({ categoryName: name ? String(name) : 'No Matching Category' });
  }
}
