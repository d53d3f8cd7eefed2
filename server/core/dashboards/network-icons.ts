/*
 * Serves the icons of social networks, and one for an unknown network, as SVG with a fixed colour.
 */
import facebook from '@tabler/icons/outline/brand-facebook.svg?raw';
import google from '@tabler/icons/outline/brand-google.svg?raw';
import instagram from '@tabler/icons/outline/brand-instagram.svg?raw';
import linkedin from '@tabler/icons/outline/brand-linkedin.svg?raw';
import pinterest from '@tabler/icons/outline/brand-pinterest.svg?raw';
import twitter from '@tabler/icons/outline/brand-twitter.svg?raw';
import vimeo from '@tabler/icons/outline/brand-vimeo.svg?raw';
import youtube from '@tabler/icons/outline/brand-youtube.svg?raw';
import unknown from '@tabler/icons/outline/help-circle.svg?raw';
import type { Server } from '../../server';

/** Stand-ins for the site's own pictures, at their addresses. A browser goes by the type, not by the name's ending. */
export function serveNetworkIcons({ app }: Server) {
  // The import names become part of the addresses: renaming `facebook` would move
  // `/img/social/facebook_50.png`.
  for (const [name, svg] of Object.entries({ facebook, google, instagram, linkedin, pinterest, twitter, vimeo, youtube, unknown })) {
    const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' };
    // An SVG shown as an image does not inherit the page's text colour, so a grey is written in.
    // `replace` with a string changes the first occurrence only.
    app.get(`/img/social/${name}_50.png`, c => c.body(svg.replace('currentColor', '#5a5d70'), 200, headers));
  }
}
