/*
 * Shows an add button and decides what a press on it does: open a form in a lightbox, raise an
 * event, or open a form under the button. Both kinds of form come from `makeForm`, which ties a
 * blank record to the list: its first sync adds it to the collection. Whether the inline form
 * shows depends on the region's current view, so each change of the region is followed by a
 * render.
 */
import { html, nothing } from 'lit-html';
import { blank, type AnyRecord } from '../../data';
import { addButton } from '../buttons';
import { loadLightbox } from '../feedback/in-front';
import { Region } from '../region';
import { whenFree } from '../unsaved';
import { View, type AnyView } from '../view';
import { buildView } from '../view-source';
import { handedOn, type ListSettings } from './options';

interface CreateOptions<R extends AnyRecord> {
  settings: ListSettings<R>;
  raise(name: string, ...details: unknown[]): void;
}

/** The button that adds a record to a list, and the form that opens under it. */
export class SuperListCreate<R extends AnyRecord> extends View<CreateOptions<R>> {
  static override className = 'veska-super-list-create';

  /** Whether what stands above the list shows the button. */
  isButtonAbove = false;
  private readonly inline = new Region();
  private opener?: HTMLElement;

  override template() {
    return html`
      ${this.isButtonAbove ? nothing : html`<span class="end">${this.button()}</span>`}
      <div class="veska-super-list-create-wrapper card" ?hidden=${!this.inline.currentView}>${this.place('form', () => this.inline)}</div>`;
  }

  button() {
    const { createPrefix, createText, hideCreateButton, collection } = this.options.settings;
    const press = (event: Event) => this.press(event.currentTarget as HTMLElement);
    return html`${createPrefix ?? nothing}${addButton(press, createText ?? `Add ${collection.entity.label}`, hideCreateButton)}`;
  }

  private press(button: HTMLElement) {
    this.opener = button;
    const { createView, createModal, createTrigger, createsAnew } = this.options.settings;
    // An open inline form is dealt with before the settings are looked at, so a second press
    // closes it, or with `createsAnew` puts a fresh form in its place. `createTrigger` opens
    // nothing here; it leaves the work to whoever hears the event.
    if (this.inline.currentView) return whenFree(this.inline.el, () => (createsAnew ? this.openForm() : this.closeForm()));
    if (createView && createModal) return void this.openModal();
    if (createTrigger) return this.options.raise('create:clicked');
    this.openForm();
  }

  private async openModal() {
    const { LightboxRegion } = await loadLightbox();
    LightboxRegion.show(this.makeForm(), this.options.settings.createModalOptions);
  }

  private openForm() {
    this.inline.show(this.makeForm().whenDone(() => this.closeForm()));
    // The render takes `hidden` off the wrapper. It must come before the focus, since a hidden
    // control cannot take it.
    this.render();
    this.inline.el.querySelector<HTMLElement>('input, select, textarea, .coming-control')?.focus();
  }

  private makeForm() {
    const { settings, raise } = this.options;
    const record = blank.record(settings.collection.entity) as R; // Of the list's own entity.
    const form: AnyView = buildView(settings.createView!, handedOn(settings, record));
    // An event 'superlist:picked' of the form is raised as 'picked', with its details. `raise` is
    // called without its object here, so it must not rely on `this`.
    form.on('all', (name: string, ...details) => name.includes('superlist:') && raise(name.replace('superlist:', ''), ...details));
    // Also a save that ends after its form was closed has made a record, which belongs into the list.
    this.listenTo(record, 'sync', () => {
      // Later syncs of the same record must not add it again.
      this.stopListening(record);
      settings.collection.add(record);
    });
    return form.listenTo(record, 'sync', () => this.closeForm());
  }

  private closeForm() {
    // Asked before the reset, which takes the focused control off the page. The opener gets the
    // focus only if the form had it, so a save that ends late does not pull somebody away from
    // another control.
    const hadFocus = this.inline.el.contains(document.activeElement);
    this.inline.reset();
    this.render();
    if (hadFocus) this.opener?.focus();
  }
}
