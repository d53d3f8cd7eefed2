/*
 * Turns a record into tags in the head of the document, and takes them away again. The details are
 * gathered first, then the table is walked, in which one detail may feed several tags. Tags are
 * found again by element, attribute and name alone, so no list of written ones is kept, and
 * removal clears those names whoever wrote them.
 */
import { settings } from '../../config';
import type { AnyRecord } from '../../data';

type Detail = 'author' | 'title' | 'description' | 'image' | 'site' | 'published' | 'modified';

/** What search engines and social networks read of a page. */
const tags: readonly [element: 'link' | 'meta', attribute: string, name: string, detail: Detail][] = [
  ['link', 'rel', 'author', 'author'],
  ['meta', 'itemprop', 'name', 'title'],
  ['meta', 'itemprop', 'description', 'description'],
  ['meta', 'itemprop', 'image', 'image'],
  ['meta', 'name', 'twitter:title', 'title'],
  ['meta', 'name', 'twitter:description', 'description'],
  ['meta', 'name', 'twitter:image:src', 'image'],
  ['meta', 'property', 'og:url', 'site'],
  ['meta', 'property', 'article:published_time', 'published'],
  ['meta', 'property', 'article:modified_time', 'modified'],
  ['meta', 'property', 'og:title', 'title'],
  ['meta', 'property', 'og:description', 'description'],
  ['meta', 'property', 'og:image', 'image'],
];

export function writeHeadTags(content: AnyRecord) {
  // Read once, before the head is touched.
  const details = detailsOf(content);
  for (const [element, attribute, name, detail] of tags) {
    // Only undefined leaves a tag out; an empty string is still written.
    if (details[detail] === undefined) continue;
    // Taken away before the new one is appended, so that each name stands in the head once.
    remove(element, attribute, name);
    const tag = document.head.appendChild(document.createElement(element));
    tag.setAttribute(attribute, name);
    tag.setAttribute(element === 'link' ? 'href' : 'content', String(details[detail]));
  }
}

export function removeHeadTags() {
  for (const [element, attribute, name] of tags) remove(element, attribute, name);
}

function remove(element: string, attribute: string, name: string) {
  // The list from querySelectorAll is fixed, so removing tags during the loop skips none.
  for (const tag of document.head.querySelectorAll(`${element}[${attribute}="${name}"]`)) tag.remove();
}

function detailsOf(content: AnyRecord): Record<Detail, unknown> {
  const site = settings.site_url ?? '';
  // Site and path are joined without a slash between them, so site_url has to end with one: the
  // file "a.jpg" becomes site_url followed by "site/img/a.jpg".
  const image = relative(content, 'social_media_image');
  return {
    author: relative(content, 'author_id')?.get('member_name') ?? undefined,
    title: content.get('meta_title') || undefined,
    description: content.get('meta_description') || undefined,
    image: image?.id ? `${site}site/img/${String(image.get('file'))}` : undefined,
    site,
    published: content.get('published_date') ?? '',
    modified: content.get('modified') ?? '',
  };
}

/** A related record, if this kind of content has the relation: not all have an author or a picture. */
const relative = (content: AnyRecord, key: string) => (key in content.entity.fields ? (content.related(key) as AnyRecord | null) : null);
