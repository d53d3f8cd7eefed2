/*
 * Shows an image tile on a page. The route takes the record it was given or fetches it, clears the
 * region and hands the record to the view. The view draws the picture in a block whose style
 * follows the width type, and wraps it in a link if there is one to open.
 */
import { html, nothing } from 'lit-html';
import { recordOf, send, type RecordOf } from '../../../lib/data';
import { entityOf, isOn, type Row } from '../../../lib/entity';
import { imageAddress } from '../../../lib/files';
import { screens } from '../../../lib/shell';
import { addressToOpen, View } from '../../../lib/views';
import { labelFormOf } from '../../values';

type ImageTile = RecordOf<'Image.ImageTile'>;
type Image = RecordOf<'Core.Image'>;

export default screens({
  routes: {
    async ''({ tile: { options, region } }) {
      // This resource is asked by the id of the page tile, not by the record's own.
      const values = options.model ?? (await send('GET', `${entityOf('Image.ImageTile').urls.front}/${options.tileAppId}?expand=all`));
      region.reset();
      region.el.replaceChildren(); // What the server has written stands there only until now.
      return new ImageItemView({ model: recordOf('Image.ImageTile').set(values as Row, { fromServer: true }) });
    },
  },
});

const clipped = 'margin:0; position:relative; width:100%; overflow:hidden; ';

export class ImageItemView extends View<{ model: ImageTile }> {
  static override className = 'veska-image-item-view';

  override template() {
    const { model } = this;
    const image = model.related('image');
    // Without a picture nothing is drawn, not even the link.
    if (!image?.id) return nothing;
    // Comes back empty for an address that would run a script; the picture is then drawn without a
    // link.
    const link = addressToOpen(model.get('link'));
    const alt = model.text('alterative_text');
    const widthType = labelFormOf(model.get('width_type'));
    const block = html`<div style=${widthType === 'Stretch' ? 'width: 100%; ' : clipped}>
      <img src=${addressOf(model, image)} alt=${alt} width=${image.get('width') ?? nothing} height=${image.get('height') ?? nothing}
        style=${widthOf(widthType, model, image) ?? nothing}></div>`;
    if (!link) return block;
    // The picture's alternative text names the link; without one, its address does.
    return html`<a href=${link} data-ajax="false" aria-label=${alt ? nothing : link}
      target=${labelFormOf(model.get('link_type')) === 'New Tab' ? '_blank' : nothing}
      rel=${isOn(model.get('nofollow')) ? 'nofollow' : nothing}>${block}</a>`;
  }
}

function widthOf(type: string, tile: ImageTile, image: Image) {
  if (type === 'Stretch') return 'width: 100%;';
  // The tile's width is a percentage: 50 of a picture 333 wide gives 166.5. An unknown width gives
  // NaN, and so no style.
  const pixels = (Number.parseInt(image.text('width')) * Number.parseInt(tile.text('width'))) / 100;
  return type === 'Cropped' || Number.isNaN(pixels) ? undefined : `width:${pixels}px;`;
}

/** The image's own host takes the place of the site's. */
function addressOf(tile: ImageTile, image: Image) {
  // The tile's own plugin_id goes before the picture's.
  const folder = tile.attributes.plugin_id ?? image.get('plugin_id');
  // Any key other than "file" is answered with the folder.
  const address = imageAddress({ get: key => (key === 'file' ? image.get('file') : folder) });
  const host = image.text('image_host');
  // Only the path is kept, so that the host can stand in front even if the address was a full one.
  return host ? host + new URL(address, location.href).pathname : address;
}
