/*
 * Shows the slides of a document version as a sortable list and opens one of them in a page
 * editor. Two collections are loaded together and matched by page tile id: the placements give the
 * order, the slide records give names and logic. Choosing a slide stores its page tile id, draws
 * the view and raises "change", on which the entries of the list redraw themselves. The page
 * editors work on the same arrangement as the list, so its previews last until this view is
 * destroyed.
 */
import copy from '@tabler/icons/outline/copy.svg?raw';
import skipSign from '@tabler/icons/outline/corner-down-right.svg?raw';
import showSign from '@tabler/icons/outline/eye.svg?raw';
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import { listOf, type RecordOf } from '../../lib/data';
import { compareIds, type Id } from '../../lib/entity';
import { busy, emptyState, focusHeading, icon, reportFailure, showMessage, SortableCompositeView, View, wayBack } from '../../lib/views';
import { Arrangement, type PageTile } from './arrangement';
import { confirmDeletion } from './deletion';
import { PageEditor } from './editor';
import { administer, administerInLightbox } from './host';
import { command } from './placed-tile';
import { skippingBack } from './skips';
import './version-editor.css';

export interface EditedVersion {
  name: string;
  version: number;
  /** The address of the document's versions. */
  back: string;
}

type Slide = RecordOf<'Core.SlideBuilderTile'>;
const slug = 'core_slide_builder_tile';

/** A version of a document: its slides beside, and the open one in the page editor. */
export class VersionEditor extends View<EditedVersion & { area: number }> {
  static override className = 'version-editor';

  private readonly slides = listOf('Core.SlideBuilderTile');
  /**
   * Lent to each PageEditor, which therefore leaves the previews alone when it is destroyed.
   */
  readonly arrangement = new Arrangement(this.options.area, this.slides);
  /** The page tiles of the slides, in their order. */
  readonly placements = this.arrangement.gridOf(0)[0]![0]!.tiles;
  /**
   * The id of a page tile, not of a slide record. Undefined before the first load and while there
   * are no slides.
   */
  private chosen?: Id;
  /** The slides whose skip logic leads back already. Their author may have meant that: "Is all of this right?" */
  private leadingBack: readonly Slide[] = [];

  /** The slide in view. */
  get current() {
    return this.slideOf(this.chosen);
  }

  /**
   * Undefined where no slide record belongs to the page tile; the template and the list entries
   * both allow for that.
   */
  slideOf(pageTile: unknown) {
    return this.slides.models.find(slide => compareIds(slide.get('page_tile_id'), pageTile));
  }

  /**
   * `created` is the page tile to open afterwards. With 7 in view, load(9) opens 9, and load()
   * stays at 7; but if 8 is opened during the wait, 8 remains in either case.
   */
  async load(created?: Id) {
    const { chosen } = this;
    const params = { CorePageTile_content_area_id: this.options.area };
    // Both must be there before the skips are examined: one brings the order, the other the logic
    // records that related() reads.
    await Promise.all([this.arrangement.load(), this.slides.fetch({ params, expand: ['skip_logics', 'show_logic_id'] })]);
    // What leads back at this point is the baseline, so that later only skips turned by a move are
    // reported.
    this.leadingBack = this.findLeadingBack();
    const hasMovedOn = this.chosen !== chosen; // Whoever has opened a slide meanwhile stays there.
    return this.open(hasMovedOn ? this.chosen : (created ?? chosen));
  }

  /** Where that slide is not there, the first comes in view, and stays there when it is moved. */
  open(pageTile?: Id) {
    // Takes the id from the placement that was found, not from the argument, so the id of a
    // deleted slide is not kept.
    this.chosen = (this.placements.get(pageTile) ?? this.placements.at(0))?.id;
    return this.render().trigger('change');
  }

  override onShow() {
    window.goToCreatedSlide = pageTile => void this.load(pageTile).then(() => focusHeading(this.el), reportFailure);
    window.updateSlideName = () => void this.load().catch(reportFailure);
  }

  /**
   * Both functions on the window hold on to this view; left there, a later call would load an
   * editor that is gone.
   */
  override onDestroy() {
    this.arrangement.previews.destroy();
    window.goToCreatedSlide = window.updateSlideName = undefined;
  }

  override template() {
    const { name, version, back } = this.options;
    const { current } = this;
    return html`
      <nav class="slide-list" aria-label="Slides">
        ${wayBack(back)}
        <header><b>${name}</b><p>Version ${version}</p></header>
        ${this.place('slides', () => this.list())}
        <button type="button" class="button secondary" @click=${(event: Event) => busy(event, () => this.add())}>${icon(plus)}Add slide</button>
      </nav>
      <div class="slide-editor">
        ${current ? this.slide(current) : html`<h1>${name}</h1>${emptyState({ text: 'This version has no slides yet.' })}`}
        <div id="veskaLightboxRegion"></div>
      </div>`;
  }

  private list() {
    const childView = (model: PageTile) => new SlideLink({ model, editor: this });
    // The save is not waited for. Opening the same slide again raises "change", which renumbers
    // the entries, and the skips are checked against the order the placements have now.
    return new SortableCompositeView({ tagName: 'ol', collection: this.placements, childView }).on('sortStop', () => {
      this.arrangement.save().catch(reportFailure);
      this.open(this.chosen);
      this.tellOfCircles();
    });
  }

  private findLeadingBack() {
    const order = this.placements.models.map(({ id }) => id);
    return skippingBack(this.slides.models, order);
  }

  /** Whoever answers as such a skip asks comes to the same slides again, and never to the end. */
  private tellOfCircles() {
    // Kept before the field is replaced, since only the difference is told. If A led back already
    // and a move turns B as well, the message names B alone. Once B has been put right, turning it
    // again is reported again.
    const before = this.leadingBack;
    this.leadingBack = this.findLeadingBack();
    const turned = this.leadingBack.filter(slide => !before.includes(slide));
    const slides = turned.map(slide => `"${slide.get('name')}"`).join(', ');
    if (slides) showMessage('alert', `The skip logic of ${slides} leads back now, and will have to be changed.`);
  }

  private slide(slide: Slide) {
    const {
      arrangement,
      options: { area },
    } = this;
    // The administration goes by the id of the slide record, the page editor by the id of its page
    // tile. Mixing them up would edit the cells of another tile.
    const id = slide.id!;
    const parent = Number(slide.get('page_tile_id'));
    const edit = () => administerInLightbox(slug, { action: 'edit', id }, () => {});
    return html`
      <header>
        <h1>${slide.get('name')}</h1>
        <button type="button" class="button secondary" @click=${edit}>${icon(pencil)}Edit slide</button>
        ${command('Duplicate slide', copy, () => administer(slug, { action: 'duplicate', id }, { content_area_id: area }))}
        ${command('Delete slide', trash, () => this.delete(slide))}
      </header>
      ${this.place(parent, () => new PageEditor({ area, parent, arrangement }))}`;
  }

  private async add() {
    const { models } = await listOf('Core.PageTileType').fetch({ where: { type: 'CoreSlideBuilderTile' } });
    // The new slide goes to the end of the top cell, where orders count from 1: after three slides
    // it gets 4.
    const place = { parent_id: 0, row: 0, column: 0, content_area_id: this.options.area, order: this.placements.length + 1 };
    await administer(slug, { action: 'create' }, { ...place, tile_type_id: models[0]?.id });
  }

  private async delete(slide: Slide) {
    const question = 'Are you sure you want to delete this slide?';
    if (!(await confirmDeletion(Number(slide.get('page_tile_id')), this.arrangement, question, 'Delete slide?'))) return;
    await slide.destroy();
    showMessage('success', 'The slide builder tile has been deleted.');
    // The neighbour is looked up before loading, while the placements still hold the deleted
    // slide's page tile. From 7, 9, 8, deleting 9 opens 8, and deleting 8 opens 9. After the last
    // remaining slide there is no neighbour, and open() finds nothing to show.
    const { models } = this.placements;
    const place = models.findIndex(({ id }) => compareIds(id, slide.get('page_tile_id')));
    await this.load((models[place + 1] ?? models[place - 1])?.id);
    focusHeading(this.el);
  }
}

/**
 * An entry of the slide list: it takes its number from the placements and its name and logic signs
 * from the slide record. Neither is passed in, so it has to redraw whenever the editor raises
 * "change".
 */
class SlideLink extends View<{ model: PageTile; editor: VersionEditor }> {
  static override tag = 'li';

  override onShow() {
    this.listenTo(this.options.editor, 'change', this.redraw);
  }

  override template() {
    const { model, editor } = this.options;
    // A page tile without a slide record still gets an entry, so that the numbers match the
    // placements and it can be moved.
    const slide = editor.slideOf(model.id);
    const name = slide?.get('name') ?? 'Not a slide';
    this.el.ariaLabel = name;
    // Draws a sign only for a truthy value, so an empty list of skip logics, with length 0, shows
    // none.
    const logic = (has: unknown, sign: string, label: string) => (has ? html`<small>${icon(sign)}${label}</small>` : nothing);
    // The test for a slide comes first because two missing slides would be equal, and the entry
    // would be marked as current.
    return html`
      <button type="button" aria-current=${slide && slide === editor.current ? 'true' : 'false'} @click=${() => editor.open(model.id)}>
        <i class="place">S${editor.placements.models.indexOf(model) + 1}</i>
        <span>
          ${name}
          ${logic(slide?.get('show_logic_id'), showSign, 'Show Logic')}
          ${logic(slide?.related('skip_logics')?.length, skipSign, 'Skip Logic')}
        </span>
      </button>
      <button type="button" class="round" data-handle title="Move" aria-label="Move ${name}">${icon(grip)}</button>`;
  }
}
