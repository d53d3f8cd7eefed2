import { html, nothing, type TemplateResult } from 'lit-html';
import type { AnyRecord } from '../data';
import { wayBack } from './buttons';
import { authoredMarkup } from './markup';
import { View } from './view';

export interface HtmlViewOptions {
  /** A text is drawn as markup, as it stands: never give one that others than administrators wrote. */
  html: string | TemplateResult;
  backButton?: boolean;
  model?: AnyRecord;
  /** Runs whenever `model` has been fetched or saved, and may replace `this.html`. */
  updateHtml?(this: HtmlViewOptions): void;
  className?: string;
}

/** A piece of markup. Its Back button, and any element of class "veska-back-button" in it, raises "trigger:backButton". */
export class HtmlView extends View<HtmlViewOptions> {
  static override redrawOn = { model: 'sync' };

  constructor(options: HtmlViewOptions) {
    super(options);
    if (options.model) this.listenTo(options.model, 'sync', () => options.updateHtml?.());
    this.el.addEventListener('click', event => this.goBack(event));
  }

  override template() {
    const { html: content, backButton } = this.options;
    return html`
      ${backButton ? wayBack(() => {}) : nothing /* `goBack` hears the press. */}
      ${typeof content === 'string' ? authoredMarkup(content) : content}`;
  }

  private goBack(event: Event) {
    if (!(event.target instanceof Element) || !event.target.closest('.veska-back-button')) return;
    event.preventDefault();
    event.stopPropagation();
    this.trigger('trigger:backButton');
  }
}
