import type { AnyRecord } from '../../data';
import { authoredMarkup } from '../markup';
import { View } from '../view';
import { removeHeadTags, writeHeadTags } from './head-tags';
import { tileRunner } from './tile-runner';

/** The markup of a record, a slide of a document for one, with the tiles in it running. */
export class DocumentAbstractContentArea extends View<{ model: AnyRecord }> {
  static override className = 'veska-content-area';
  static override redrawOn = { model: 'change:html' };

  /** Ends when every tile shows its first screen, or that it failed. */
  started?: unknown;
  /** The markup whose tiles run. */
  private running?: string;
  private isShown = false;

  private get markup() {
    return String(this.model.get('html') ?? '');
  }

  override template() {
    if (this.running !== this.markup) this.stopTiles(); // While their elements are still there.
    return authoredMarkup(this.markup);
  }

  override afterRender() {
    this.startTiles();
  }

  override onShow() {
    this.isShown = true;
    this.startTiles();
  }

  override onDestroy() {
    this.stopTiles();
  }

  private startTiles() {
    if (!this.isShown || this.running !== undefined) return;
    this.running = this.markup;
    this.started = tileRunner().renderContentArea(this.el);
  }

  private stopTiles() {
    if (this.running === undefined) return;
    this.running = undefined;
    tileRunner().destroyContentArea(this.el);
  }
}

/** A page: while it is shown, the head of the document says who wrote it and how to share it. */
export class AbstractContentArea extends DocumentAbstractContentArea {
  override onShow() {
    super.onShow();
    writeHeadTags(this.model);
  }

  override onDestroy() {
    super.onDestroy();
    removeHeadTags();
  }
}
