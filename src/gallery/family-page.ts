/*
 * Draws one family of component examples as a page. The glob finds the example modules, the names
 * of the families come from their paths, and a shown page imports its own module before it draws
 * again with the groups found there. Until then the template shows the loading state.
 */
import { html, nothing } from 'lit-html';
import { loadingState, View } from '../lib/views';
import { viewOf, type Group } from './example';

/**
 * Each value is a function that imports its module on demand, so a page loads no family but its
 * own.
 */
const files = import.meta.glob<{ [name: string]: Partial<Group> }>(['./examples/*.ts', '!**/*.test.ts']);

/**
 * "./examples/lists.ts" becomes "lists": all up to the last slash goes, and so does the ending.
 */
export const families = Object.keys(files).map(path => path.replace(/^.*\/|\.ts$/g, ''));

/** The groups of one file of examples. */
export class FamilyPage extends View<{ family: string }> {
  static override className = 'gallery-family';

  private groups?: Group[];

  override async onShow() {
    const exported = await files[`./examples/${this.options.family}.ts`]!();
    // Exports without examples, such as helpers, are no groups and would break the template.
    this.groups = Object.values(exported).filter((value): value is Group => !!value.examples);
    this.render();
  }

  override template() {
    if (!this.groups) return loadingState();
    return html`
      <div class="gallery-cards">${this.groups.filter(group => !group.isWide).map(group => this.group(group))}</div>
      ${this.groups.filter(group => group.isWide).map(group => this.group(group))}`;
  }

  private group({ title, note, isWide, examples }: Group) {
    return html`
      <section class="gallery-group ${isWide ? '' : 'card'}">
        <h2>${title}${note ? html`<small>${note}</small>` : nothing}</h2>
        ${Object.entries(examples).map(
          ([state, example]) => html`
          <figure><figcaption>${state}</figcaption>${this.place(example, () => viewOf(example))}</figure>`,
        )}
      </section>`;
  }
}
