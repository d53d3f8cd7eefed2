import { longText, tile } from '../../../../lib/entity';

/** The server writes its markup into the page, so it has no screens and no code to load. */
export const HtmlTile = tile({
  fields: { html: longText({ label: 'Html' }) },
  load: async () => ({ default: {} }),
});
