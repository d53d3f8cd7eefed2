import { drawnByServer, longText, tile } from '../../../../lib/entity';

/** Markup that an administrator wrote. */
export const HtmlTile = tile({
  fields: { html: longText({ label: 'Html', controlOptions: { isMarkup: true } }) },
  load: drawnByServer,
});
