import { html } from 'lit-html';
import { Form, type FormField } from '../controls';
import { labelOf, relationOf } from '../entity';
import { View } from '../views';
import type { Administration } from './administration';
import { heading } from './heading';
import { References } from './references';

/** One control for each filter. What is entered stays with the administration until it is reset. */
export class SearchForm extends View<{ admin: Administration }> {
  static override className = 'admin-screen veska-search-screen';

  private readonly references = new References({});

  override template() {
    const { admin } = this.options;
    return html`
      ${heading(admin, `Search ${admin.texts.plural}`)}
      ${this.place('references', () => this.references)}
      ${this.place('form', () => this.form())}`;
  }

  private form() {
    const { admin } = this.options;
    const keys = Object.keys(admin.filter.entity.fields);
    const form = new Form({
      model: admin.filter,
      formClass: 'card',
      fields: Object.fromEntries(keys.map(key => [key, this.field(key)])),
      saveLabel: 'Go',
      cancelLabel: false,
      save: false,
      actions: () => html`<button type="button" class="button quiet veska-search-reset-button" @click=${() => admin.resetFilter()}>Reset</button>`,
    });
    return form.on('trigger:formSubmit', () => admin.tile.trigger(admin.events.showList, admin.filter));
  }

  private field(key: string): FormField {
    const { entity } = this.options.admin.filter;
    const to = relationOf(entity, key)?.field.to;
    const fieldId = key.replace(/_(.)/g, (_, first: string) => first.toUpperCase());
    return { fieldId, empty: labelOf(entity, key), ...to && { options: this.references.of(to) } };
  }
}
