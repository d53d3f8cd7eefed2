/*
 * Serves two streams, events and news, through the same loading and the same view. A Stream object
 * holds all that differs between them: its query, an optional filter, how an item is drawn and the
 * text for an empty list. A route picks the stream, `show` fetches and filters its events, and
 * StreamView draws them below links to both streams.
 */
import calendar from '@tabler/icons/outline/calendar-event.svg?raw';
import { html, nothing } from 'lit-html';
import { listOf, type Query } from '../../../lib/data';
import { screens, type Given } from '../../../lib/shell';
import { emptyState, View, type AnyView } from '../../../lib/views';
import type { Event } from '../../records';
import { CorvantaEventWidgetTileEventListView, NewsItem } from './items';
import './event-widget.css';

/** `id` names a property. Without one, or with 0, the streams are those of all. */
type Route = Given & { id?: string };

/**
 * A further stream needs such an object, a route and a place in the navigation of StreamView.
 */
interface Stream {
  name: string;
  route: string;
  /**
   * Holds only what is particular to the stream; `show` adds the conditions common to both.
   */
  query: Query<'Corvanta.Event'>;
  /** Narrows what the server answers. */
  admits?(event: Event): boolean;
  item(model: Event): AnyView;
  empty: string;
}

/**
 * Sorted by start, so the earliest event comes first.
 */
const events: Stream = {
  name: 'Events',
  route: '',
  query: { expand: ['feature_image', 'property_id'], sort: 'start', direction: 'ASC', params: { recent: 1 } },
  admits: event => !event.hasFinished(), // "Recent" ones stay for a day after their end.
  item: model => new CorvantaEventWidgetTileEventListView({ model }),
  empty: 'There are no available events at the moment. Please check back later.',
};

/**
 * The event changed last comes first. There is no `admits`, so everything the server answers is
 * shown.
 */
const news: Stream = {
  name: 'News',
  route: 'news/',
  query: {
    where: { shared_on_website: 1 },
    expand: ['has_images', 'has_images.image', 'propertys'],
    sort: 'modified',
    direction: 'DESC',
    params: { ended_last_60: 1 },
  },
  item: model => new NewsItem({ model }),
  empty: 'There is no news at the moment. Please check back later.',
};

const showEventStream = (route: Route) => show(events, route);
const showNewsStream = (route: Route) => show(news, route);

export default screens({
  title: 'Events',
  routes: { '': showEventStream, 'news/:id': showNewsStream, ':id': showEventStream },
});

async function show(stream: Stream, { tile, id = '' }: Route) {
  // A missing or unreadable id gives NaN, which becomes 0 like an explicit "0", while "12" gives
  // 12. In the query below 0 turns into null.
  const property = parseInt(id) || 0;
  const { query } = stream;
  // The common conditions are spread in last and win over a stream's own, so no stream can show
  // unpublished or library events.
  const { models } = await listOf('Corvanta.Event').fetch({
    ...query,
    where: { ...query.where, property_id: property || null, is_published: 1, is_library: 0 },
    params: { ...query.params, past_publish_date: 1 },
  });
  const { admits = () => true } = stream;
  // Links keep the property when switching streams: for 12 they end in "12" and "news/12". Without
  // a property they end in "0" and "news/0", because the news route needs an id.
  return new StreamView({ stream, events: models.filter(admits), addressOf: ({ route }) => tile.href(route + property) });
}

class StreamView extends View<{ stream: Stream; events: readonly Event[]; addressOf(stream: Stream): string }> {
  static override className = 'event-widget';

  override template() {
    // The current link is found by comparing objects, which works because `stream` is one of the
    // two constants above. A copy would leave neither link marked.
    const { stream, events: shown, addressOf } = this.options;
    return html`
      <nav aria-label="Events and news">${[events, news].map(
        one => html`
        <a href=${addressOf(one)} aria-current=${one === stream ? 'page' : nothing}>${one.name}</a>`,
      )}
      </nav>
      ${
        shown.length
          ? html`<div class="items">${shown.map(event => this.place(event, () => stream.item(event)))}</div>`
          : emptyState({ text: stream.empty, picture: calendar })
      }`;
  }
}
