import { closeOuterLightbox, type TileAdminExtension } from '../../../lib/admin/tiles';

export default {
  /** The server draws the sheets of a page together, so a new one comes with the page. */
  afterCreate() {
    location.reload();
    closeOuterLightbox();
  },
} satisfies TileAdminExtension;
