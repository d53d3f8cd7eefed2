import { text, tile } from '../../../../lib/entity';

/** Shows the administration of one entity on a page. */
export const CrudTile = tile({
  fields: {
    plugin: text(),
    entity: text(),
    custom_layout_view: text(),
    custom_list_view: text(),
    custom_create_view: text(),
    custom_edit_view: text(),
  },
  titled: true,
  load: () => import('./screens'),
});
