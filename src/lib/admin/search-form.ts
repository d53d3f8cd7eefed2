/*
 * Draws the search screen of an administration: the heading, a form over the administration's own
 * filter record, and, where the administration has no list of its own, the results below. A submit
 * raises the show-list event on the tile's bus and passes that filter record along. The screen
 * keeps no search values itself, so Reset has to reach the administration too.
 */
import { html, nothing } from 'lit-html';
import { fieldIdOf, Form, type FormField } from '../controls';
import type { AnyRecord } from '../data';
import { labelOf, relationOf } from '../entity';
import { View } from '../views';
import type { Administration } from './administration';
import { heading } from './heading';
import { References } from './references';
import { Results } from './results';
import { classOf } from './texts';

/** One control for each filter. What is entered stays with the administration until it is reset. */
export class SearchForm extends View<{ admin: Administration }> {
  static override className = 'admin-screen veska-search-screen';

  private readonly references = new References({});

  override template() {
    const { admin } = this.options;
    return html`
      ${heading(admin, admin.searchTitle)}
      ${this.place('references', () => this.references)}
      ${admin.hasFilters ? this.place('form', () => this.form()) : html`<div>${this.createLink()}</div>`}
      ${admin.hasList ? nothing : this.place('results', () => new Results({ admin, collection: admin.list }))}`;
  }

  private form() {
    const { admin } = this.options;
    const { fields } = admin.filter.entity;
    // Only an explicit false leaves a field out; one that says nothing about its control stays.
    const keys = Object.keys(fields).filter(key => fields[key]!.control !== false);
    const form = new Form({
      model: admin.filter,
      formClass: 'card',
      fields: Object.fromEntries(keys.map(key => [key, this.field(key)])),
      saveLabel: 'Go',
      cancelLabel: false,
      save: false,
      mayBeLost: true,
      actions: own => this.buttons(own.draft),
    });
    return form.on('trigger:formSubmit', () => admin.tile.trigger(admin.events.showList, admin.filter));
  }

  private buttons(draft: AnyRecord) {
    const { admin } = this.options;
    // Both are emptied: the draft that the form hands to its buttons, and the filter that the
    // administration holds.
    const reset = () => {
      draft.clear();
      admin.resetFilter();
    };
    return html`
      <button type="button" class="button quiet veska-search-reset-button" @click=${reset}>Reset</button>
      ${admin.hasList ? nothing : this.createLink()}`;
  }

  /**
   * Stands beside Reset if the administration has no list, or alone if there are no filters and so
   * no form to carry it.
   */
  private createLink() {
    const { admin } = this.options;
    return html`<a class="button secondary end" href=${admin.href('create')}>${admin.texts.create}</a>`;
  }

  private field(key: string): FormField {
    const { entity, filter } = this.options.admin;
    const { among } = filter.entity.fields[key]!;
    // The target of a relation goes before the field's own `among`.
    const to = relationOf(filter.entity, key)?.field.to ?? among;
    // With the prefix "news", the key "news_category_id" gives a class ending in
    // "search-filter-category". What the references supply is spread last, so it wins over the
    // ComboBox.
    return {
      fieldId: fieldIdOf('', key),
      className: classOf(entity, 'search-filter', key.replace(`${entity.prefix}_`, '').replace(/_id$/, '')),
      empty: labelOf(filter.entity, key),
      ...(among && { control: 'ComboBox' }),
      ...(to && this.references.of(to)),
    };
  }
}
