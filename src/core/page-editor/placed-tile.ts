import copy from '@tabler/icons/outline/copy.svg?raw';
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import { eventsOf, textsOf } from '../../lib/admin';
import { blank, vent } from '../../lib/data';
import type { Entity } from '../../lib/entity';
import { renderContentArea, tileTypeOf } from '../../lib/shell';
import { shortened } from '../../lib/text';
import { busy, icon, reportFailure, RowView, type AnyView } from '../../lib/views';
import type { Arrangement, PageTile } from './arrangement';
import { confirmDeletion } from './deletion';
import { administer, administerInFrame, administerInLightbox } from './host';
import { nameOf } from './tile-picker';

/**
 * One tile in the editor: its name and its commands above what it shows, or above its cells if it is a builder.
 * Raises "arrow" with a key that is pressed on its grip, and "deleted" while it is still there.
 */
export class PlacedTile extends RowView<{ model: PageTile; arrangement: Arrangement; cells(): AnyView }> {
  static override tag = 'li';
  static override className = 'placed-tile';

  private readonly preview = this.options.arrangement.previews.of(this.model.id!);
  private readonly marks = this.preview.querySelector<HTMLElement>('.veska-tile')?.dataset ?? {};
  private readonly slug = this.marks.tileType ?? '';
  private readonly id = Number(this.marks.featureTileId);
  /** Nothing where the tile's kind is no longer installed, or its settings are lost: then it can only be moved and deleted. */
  private readonly entity = this.id ? tileTypeOf(this.slug)?.entity : undefined;

  override onShow() {
    if (this.entity) this.listenTo(vent, eventsOf(this.entity).deleted, this.reloadIfDeleted);
    this.listenTo(this.options.arrangement, 'change', this.follow);
    this.follow();
  }

  /** Its name tells what it shows, which may be something else after an edit. */
  private follow() {
    void renderContentArea(this.preview).then(() => this.redraw());
  }

  private get builder() {
    return this.options.arrangement.builders.get(Number(this.model.id));
  }

  override template() {
    const name = this.entity ? nameOf(this.entity) : 'Unknown tile';
    const number = this.options.arrangement.numberOf(Number(this.model.id));
    // Several tiles of one kind are told apart by what they show.
    const text = this.builder?.name ?? (this.preview.checkVisibility() && this.preview.innerText.trim().replace(/\s+/g, ' '));
    this.el.ariaLabel = shortened(text ? `${name}: ${text}` : name, 60);
    return html`
      <header>
        <button type="button" class="round" data-handle title="Move" aria-label="Move" aria-describedby="howToMoveTiles"
          @keydown=${this.passArrow}>${icon(grip)}</button>
        ${number ? html`<i class="place">Q${number}</i>` : nothing}
        <b>${name}${this.builder?.name ? html` <small>${this.builder.name}</small>` : nothing}</b>
        <span>
          ${this.entity ? command('Edit', pencil, () => this.edit()) : nothing}
          ${this.entity && !this.entity.tile!.isFramed ? command('Duplicate', copy, () => this.duplicate()) : nothing}
          ${command('Delete', trash, () => (this.entity ? this.delete(this.entity) : this.deletePlacement()))}
        </span>
      </header>
      ${this.preview}
      ${this.builder ? this.place('cells', this.options.cells) : nothing}`;
  }

  private passArrow(event: KeyboardEvent) {
    if (!event.key.startsWith('Arrow') || event.altKey || event.metaKey) return;
    event.preventDefault();
    this.trigger('arrow', event.key);
  }

  /** The administration restarts the tile, but its box and what the server writes into it come with the markup. */
  private edit() {
    if (this.entity!.tile!.isFramed) void administerInFrame(this.entity!, `edit/${this.id}`).then(() => this.reload());
    else administerInLightbox(this.slug, { action: 'edit', id: this.id }, () => this.reload());
  }

  private async duplicate() {
    const { arrangement } = this.options;
    await administer(this.slug, { action: 'duplicate', id: this.id }, { content_area_id: arrangement.area });
    await arrangement.load();
  }

  private async delete(entity: Entity) {
    if (!(await this.confirmDeletion(textsOf(entity).deleteOne))) return;
    const admin = await administer(this.slug, {});
    admin.trigger(eventsOf(entity).delete, blank.record(entity, { id: this.id }));
  }

  private async deletePlacement() {
    if (!(await this.confirmDeletion('Are you sure you want to delete this tile?'))) return;
    await this.model.destroy();
    this.reload();
  }

  private confirmDeletion(question: string) {
    return confirmDeletion(Number(this.model.id), this.options.arrangement, `${question}\n${this.el.ariaLabel}`);
  }

  private reloadIfDeleted() {
    if (!this.preview.querySelector('.veska-tile')) this.trigger('deleted').reload();
  }

  private reload() {
    this.options.arrangement.latest = 0;
    this.options.arrangement.load().catch(reportFailure);
  }
}

export const command = (label: string, sign: string, run: () => unknown) => html`
  <button type="button" class="round" title=${label} aria-label=${label} @click=${(event: Event) => busy(event, run)}>${icon(sign)}</button>`;
