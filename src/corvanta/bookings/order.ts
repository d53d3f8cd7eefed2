import { draft, listOf, type EntityList } from '../../lib/data';
import { json, longText, number } from '../../lib/entity';
import type { Event } from '../records';

export interface Receipt {
  success: boolean;
  /** Why not. */
  message?: string;
  /** Only after a card payment. */
  transaction?: { id: string; creditCard: { last4: string; imageUrl: string } };
}

const fields = {
  /** The resident's own ticket is one of them. */
  ticket_count: number(),
  /** A guest for each further ticket. */
  collection: json<EntityList<'Corvanta.Attendee'>>(),
  /** What the resident was shown. The server works the price out itself. */
  total: number(),
  max_tickets: number(),
  answer: longText({ label: 'Response' }),
  /** Its `token` lets the card form be drawn. */
  token: json<{ token: string }>(),
  receipt: json<Receipt>(),
};

/** One purchase, for as long as its dialog is open. */
export type Order = ReturnType<typeof draftOf> & {
  /** When the event was to begin as the resident chose it. */
  start: string | null;
  hasTokenFailed?: boolean;
  /** The request that books and pays, once it has been sent. */
  submission?: Promise<Receipt | null>;
  isSubmitting?: boolean;
};

export const orderFor = (event: Event): Order => Object.assign(draftOf(event), { start: event.get('start') });

/** Takes the number that a text begins with, when so many tickets can be bought. Any other text changes nothing. */
export function chooseTickets(order: Order, event: Event, text: string) {
  const count = parseInt(text);
  if (!(count > 0 && count <= (order.get('max_tickets') ?? 1))) return;
  order.set({ ticket_count: count, total: totalFor(event, count) });
}

const totalFor = (event: Event, tickets: number) => Math.round(tickets * (event.get('ticket_price') ?? 0) * 100) / 100;

/** Whether the resident has been shown what the event costs now. */
export const hasPresentPrice = (order: Order, event: Event) => order.get('total') === totalFor(event, order.get('ticket_count') ?? 1);

const draftOf = (event: Event) =>
  draft(
    'Order',
    { fields },
    {
      ticket_count: 1,
      total: totalFor(event, 1),
      token: null,
      answer: '',
      max_tickets: mostTicketsFor(event),
      collection: listOf('Corvanta.Attendee'),
    },
  );

/** At least one, also when the last place has just gone: the server then says so. */
const mostTicketsFor = (event: Event) => Math.max(1, Math.min(event.get('max_tickets') ?? 1, event.placesLeft));
