// The navigation tiles that the server draws. The client keeps only their settings.
import { drawnByServer, image, text, tile } from '../../../lib/entity';
import { PageTile } from '../../entities/pages';

const colour = (initial: string) =>
  text({ initial, control: 'ColorPicker', pattern: /^#([\da-f]{3}){1,2}$/i, message: 'Please enter a valid hex colour value' });

const size = (tip: string) => text({ initial: '1', pattern: 'number', between: [0, 10], tip });

/** The site's pages in a bar of its own colours. */
export const MenuTile = tile({
  fields: {
    background_colour: colour('#1B7ACB'),
    menu_item_colour: colour('#1B7ACB'),
    highlight_colour: colour('#4FA1E7'),
    border_colour: colour('#1B7ACB'),
    font_colour: colour('#FFFFFF'),
    font: text(),
    font_size: size('From 0 to 10; 1 is the size of the text around it'),
    padding: { ...size('The space beside each entry, from 0 to 10'), label: 'Spacing' },
    justify: PageTile.fields.justify,
    title_image: { ...image(), initial: 0 },
    title: text(),
  },
  load: drawnByServer,
});

/** The site's pages, one under the other. */
export const ListMenuTile = tile({ load: drawnByServer, isFramed: true });

export const SiteLogoTile = tile({ load: drawnByServer });

export const TranslateTile = tile({ load: drawnByServer });
