import type { Context } from 'hono';
import { html, raw } from 'hono/html';
import type { Row } from '../database';
import { Problem } from '../problem';
import type { Server } from '../server';

export type Markup = ReturnType<typeof html>;

/** "<" is written as an escape, so that no value can end the element. */
export const jsonScript = (value: unknown, id?: string) =>
  html`<script type="application/json"${id && html` id="${id}"`}>${raw(JSON.stringify(value).replaceAll('<', '\\u003c'))}</script>`;

/** The value of a `style` attribute, without the properties that are not set. */
export const styleOf = (styles: Row) =>
  Object.entries(styles)
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}: ${value}`)
    .join('; ');

export const imageAddress = (image?: Row | null) => image?.url || (image?.file && `/site/img/${image.file}`) || undefined;

interface Filling {
  title?: string;
  /** What search engines and shared links say about the page. */
  description?: string;
  config?: object;
  body?: Markup;
}

/** One of the client's pages, with its settings and content written in. */
export async function documentOf(server: Server, c: Context, side: 'app' | 'portal', { title, description, config, body }: Filling = {}) {
  const template = server.client ? await server.client.page(`${side}.html`) : bare;
  if (!template) throw new Problem(404, 'The client has not been built. Run "npm run build".');
  const { site_name, site_favicon, site_logo, support_email } = server.settings();
  const icon = (site_favicon ?? site_logo) && imageAddress(server.records('Core.Image').first({ id: site_favicon ?? site_logo }));
  const said = server.features.map(feature => feature.config?.(c, server, side));
  const names = { ...(site_name && { appName: site_name, title: site_name }), supportEmail: support_email || undefined };
  const about = description && html`<meta name="description" content="${description}">`;
  const settings = Object.assign({ isApp: side === 'app', isBackend: false }, names, ...said, config);

  // Functions, because "$" in a replacement text has a meaning. The content comes last, so that it is not searched for marks.
  return template
    .replace(/<title>.*<\/title>/, usual =>
      title || site_name ? String(html`<title>${[title, site_name].filter(Boolean).join(' · ')}</title>`) : usual,
    )
    .replace('href="data:,"', usual => (icon ? String(html`href="${icon}"`) : usual))
    .replace('<!--config-->', () => String(html`${about}${jsonScript(settings, 'veskaConfig')}`))
    .replace('<!--page-->', () => String(body ?? ''));
}

const bare = '<!doctype html><title></title><!--config--><!--page-->';
