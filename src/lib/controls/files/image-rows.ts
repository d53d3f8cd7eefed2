/*
 * Draws the lines of an image collection: an image on offer, an image that is held, and a drop
 * hint. Both image lines are built by imageLine, which adds the drag handle only where moving is
 * allowed; a held one also gets its default button and a link field. The default is a flag on each
 * image, so choosing one writes to the whole list.
 */
import grip from '@tabler/icons/outline/grip-vertical.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyList, AnyRecord } from '../../data';
import { isOn } from '../../entity';
import { icon, View } from '../../views';
import { TextField } from '../text/text-field';
import { fileName, thumbnail } from './preview';

export class AvailableImage extends View<{ model: AnyRecord }> {
  static override className = 'veska-image-collection-image';

  override template() {
    return imageLine(this.model, true);
  }
}

export class CurrentImage extends View<{ model: AnyRecord; images: AnyList; isLocked: boolean }> {
  static override className = 'veska-image-collection-image';

  override template() {
    const { model, isLocked } = this.options;
    const isDefault = isOn(model.get('_default'));
    const link = () => new TextField({ model, name: 'link', label: '', placeholder: 'Link', readonly: isLocked });
    return html`
      ${imageLine(
        model,
        !isLocked,
        html`
        <button type="button" class="button small quiet" ?disabled=${isDefault || isLocked} @click=${this.makeDefault}>Set as Default</button>`,
      )}
      ${this.place('link', link)}`;
  }

  private makeDefault() {
    // Writing to every image keeps the flag on one at most: with two images and the second chosen,
    // they get 0 and 1.
    for (const image of this.options.images) image.set({ _default: Number(image === this.model) });
  }
}

export class DropHere extends View {
  static override className = 'upload not-sortable';

  override template() {
    return 'Drop here';
  }
}

function imageLine(image: AnyRecord, isMovable: boolean, end: unknown = nothing) {
  // An empty alt also falls through to the file name.
  const name = String(image.get('alt') || fileName(image));
  return html`
    <div class="veska-file">
      ${isMovable ? html`<button type="button" class="round" data-handle aria-label="Move ${name}">${icon(grip)}</button>` : nothing}
      <span class="opens" title=${name}>${thumbnail(image)}<span>${name}</span></span>
      ${end}
    </div>`;
}
