import cardPicture from '@tabler/icons/outline/credit-card.svg?raw';
import { createHash, randomBytes } from 'node:crypto';
import { Problem } from '../../../problem';
import type { Server } from '../../../server';
import type { Resident } from '../../person';

interface Payment {
  nonce: string;
  last4: string;
  cents: number;
  resident: Resident;
  item: string;
}

export const cardTables = 'CREATE TABLE IF NOT EXISTS used_nonces (digest TEXT PRIMARY KEY);';

/** With the tokenization key of a Braintree sandbox the app shows the real card form. Here nothing is charged either way. */
export const clientToken = () => process.env.BRAINTREE_KEY || 'stand-in';

/** The test card whose payment goes through while its answer does not. */
export const losesAnswer = (nonce: unknown) => String(nonce).startsWith('stand-in-lost-');

/** Plays the card processor: a nonce pays once, and the payment goes to the outbox. */
export function charge(server: Server, { nonce, last4, cents, resident, item }: Payment) {
  const { database, outbox } = server;
  if (!nonce) throw new Problem(402, 'This event has a price. Please pay by card.');
  const isAccepted = nonce.startsWith('stand-in') ? /^stand-in-(accepted|lost)-/.test(nonce) : Boolean(process.env.BRAINTREE_KEY);
  if (!isAccepted) throw new Problem(402, 'The card was declined.');

  const digest = createHash('sha256').update(nonce).digest('hex');
  if (database.get('SELECT 1 FROM used_nonces WHERE digest = ?', [digest])) throw new Problem(402, 'Please enter your card again.');
  database.run('INSERT INTO used_nonces VALUES (?)', [digest]);

  const id = randomBytes(4).toString('hex');
  const amount = (cents / 100).toFixed(2);
  const payer = server.records('Corvanta.Student').get(resident.id, 'member_id')._member_id;
  outbox.put({ kind: 'payment', to: payer.email, subject: `$${amount}`, body: `${item}\nCard ending in ${last4}`, data: { id, amount } });
  return { id, amount, creditCard: { last4, imageUrl: `data:image/svg+xml,${encodeURIComponent(cardPicture)}` } };
}
