/*
 * Lays out the form in which an image tile is edited. It reads the draft's current types to decide
 * which groups of sizes are in view, and the types' boxes turn stored labels into option values,
 * "New Tab" into "new_tab", so that old and new spellings select the same option.
 */
import { html } from 'lit-html';
import type { TileAdminExtension } from '../../../lib/admin/tiles';
import { ComboBox, control } from '../../../lib/controls';
import type { RecordOf } from '../../../lib/data';
import { labelFormOf, linkTypeEnum, widthTypeEnum } from '../../values';

/** Shows a type in whichever form it is stored, and writes only when somebody chooses. */
const TypeBox = control('ComboBox', { ...ComboBox.definition, read: stored => labelFormOf(stored).toLowerCase().replaceAll(' ', '_') });

export default {
  details(form, { image, link, nofollow, link_type, lightbox_width, lightbox_height, width_type, width, alterative_text }) {
    // A group out of view is only hidden: its fields stay in the form and keep their values.
    const group = (id: string, legend: string, isShown: boolean, fields: unknown) =>
      html`<fieldset id=${id} class="veska-form" ?hidden=${!isShown}><legend>${legend}</legend>${fields}</fieldset>`;
    // labelFormOf makes "lightbox" and "Lightbox" equal, so either spelling opens the group.
    const isLightbox = labelFormOf(form.draft.get('link_type')) === 'Lightbox';
    const isManual = labelFormOf(form.draft.get('width_type')) === 'Manual';
    return html`<div class="veska-form">
      ${form.fields({
        image: { ...image, width: '' },
        link: { ...link, width: '' },
        nofollow,
        link_type: { ...link_type, control: TypeBox, options: linkTypeEnum },
      })}
      ${group('ImageImageTileLightboxSize', 'Lightbox Size', isLightbox, form.fields({ lightbox_width, lightbox_height }))}
      ${form.fields({ width_type: { ...width_type, control: TypeBox, options: widthTypeEnum } })}
      ${group('ImageImageTileManualWidth', 'Manual Width', isManual, form.fields({ width }))}
      ${form.fields({ alterative_text: { ...alterative_text, width: '' } })}
    </div>`;
  },
} satisfies TileAdminExtension<RecordOf<'Image.ImageTile'>>;
