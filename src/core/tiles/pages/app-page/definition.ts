import { text, tile } from '../../../../lib/entity';

/** Shows the site's own pages inside the app. */
export const AppPageTile = tile({
  fields: {
    /** The id or slug of the page that is shown when none is named. */
    default_page: text({ computed: 'here' }),
  },
  load: () => import('./screens'),
});
