/*
 * Builds the form in which a tile's settings are edited, spread over tabs. The entity's fields are
 * grouped into panels by the tab they name, and a last panel holds the fields of the related page
 * tile. A single form draws all panels and hides those that are not active, so changing tabs keeps
 * the draft. Submit and cancel are announced as events named after the entity, and saving itself
 * is left to the `save` option.
 */
import { html } from 'lit-html';
import { Form, PageTileFields, type FormField } from '../../controls';
import type { AnyRecord } from '../../data';
import { camelCase, tableName } from '../../text';
import { tabStrip, View } from '../../views';
import { formFieldsOf } from '../form-fields';
import { keysOf } from '../form-layout';
import { hiddenFields } from '../hidden-fields';
import type { OwnFormOptions } from '../own-form';
import { References } from '../references';
import { classOf, eventsOf, textsOf } from '../texts';
import type { TileAdminExtension } from './extension';

interface SettingsFormOptions extends OwnFormOptions {
  /** "edit" unless said: most tiles are made without a form. */
  kind?: 'create' | 'edit';
  hasCancel?: boolean;
  extension?: TileAdminExtension;
  /** Laid over the settings that follow from the definition, by key. */
  fields?: { readonly [key: string]: FormField };
  save(draft: AnyRecord): unknown;
}

interface Panel {
  id: string;
  name: string;
  content(form: Form<AnyRecord>): unknown;
}

/** A tile's own fields on a first tab or on those that they name, and how its box is drawn on the last. */
export class TileSettingsForm extends View<SettingsFormOptions> {
  static override className = 'admin-screen';
  static override redrawOn = {};

  /**
   * The order of these fields matters: the own panels pass `references` on to their fields,
   * `active` takes the first panel, and the form draws from both.
   */
  private readonly references = new References({});
  private readonly panels = [...this.ownPanels(), this.pageTilePanel()];
  /**
   * There is a first panel even for a tile without fields of its own: then it is "Tile Settings".
   */
  private active = this.panels[0]!;
  private readonly form = this.makeForm();

  override template() {
    return html`
      ${tabStrip({ tabs: this.panels, active: this.active, label: ({ name }) => name, choose: panel => this.open(panel) })}
      ${this.place('references', () => this.references)}
      ${this.place('form', () => this.form)}`;
  }

  private ownPanels(): Panel[] {
    const { entity } = this.model;
    // The page tile is left out here because `pageTilePanel` draws it.
    const keys = keysOf(entity, 'edit').filter(key => key !== 'page_tile_id');
    const tabOf = (key: string) => entity.fields[key]!.tab;
    // Tabs come in the order in which their first field does. Fields with the tabs none, "Style",
    // none give two panels, the one without a tab first.
    return [...new Set(keys.map(tabOf))].map(tab => {
      const usual = formFieldsOf(
        entity,
        keys.filter(key => tabOf(key) === tab),
        { kind: 'edit', references: this.references },
      );
      // Merged property by property, so an override may change one setting of a field and keep the
      // rest. A key that is not among this tab's fields has no effect.
      const fields = Object.fromEntries(Object.entries(usual).map(([key, own]) => [key, { ...own, ...this.options.fields?.[key] }]));
      if (tab) return { id: camelCase(tableName(tab)), name: tab, content: form => form.fields(fields) };
      // An extension that returns null or undefined from `details` gets the usual layout.
      const content: Panel['content'] = form => this.options.extension?.details?.(form, fields) ?? form.fields(fields);
      return { id: 'panel1', name: `${entity.label} Details`, content };
    });
  }

  private pageTilePanel(): Panel {
    const className = classOf(this.model.entity, this.options.kind ?? 'edit', 'page_tile');
    const view: FormField['view'] = (draft, fieldId) => new PageTileFields({ model: draft.related('page_tile_id'), fieldId });
    const content = (form: Form<AnyRecord>) => html`<div class=${className}>${form.field('page_tile_id', { view })}</div>`;
    return { id: 'panelPageTile', name: 'Tile Settings', content };
  }

  /** All panels are one form: what is typed on one that is out of sight is checked and saved too. */
  private makeForm() {
    const { model, layoutId, save, kind = 'edit', hasCancel } = this.options;
    return new Form({
      model,
      formId: layoutId,
      saveLabel: textsOf(model.entity).save,
      cancelLabel: hasCancel ? 'Cancel' : false,
      content: form => html`
        ${hiddenFields(layoutId, model)}
        ${this.panels.map(
          panel => html`
          <div id=${panel.id} role="tabpanel" aria-label=${panel.name} ?hidden=${panel !== this.active}>${panel.content(form)}</div>`,
        )}`,
      // A field to be revealed may lie on a hidden panel, so the panel around its element is
      // opened.
      reveal: ({ el }) => this.open(this.panels.find(({ id }) => el.closest(`#${id}`))!),
      save: draft => {
        this.trigger(eventsOf(model.entity).ofForm(kind, 'Submit'), draft);
        return save(draft);
      },
    }).on('trigger:formCancel', () => this.trigger(eventsOf(model.entity).ofForm(kind, 'Cancel'), model));
  }

  private open(panel: Panel) {
    this.active = panel;
    // The form's own template sets `hidden` on the panels, and this view's template marks the tab.
    // Both have to be drawn again.
    this.form.render();
    this.render();
  }
}
