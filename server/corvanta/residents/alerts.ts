/*
 * Texts the staff of a property when a resident's status or welfare answer calls for it. Both
 * exported functions load the resident together with their property, word the message and pass it
 * to `send`, which looks up the numbers kept for the property and puts one text for each into the
 * outbox.
 */
import type { Row } from '../../database';
import type { Server } from '../../server';

const alerts: { [status: string]: { numbers: string; says: string } } = {
  Late: { numbers: 'resident_late_phone', says: 'is late to sign in' },
  'Curfew Breach': { numbers: 'curfew_breach_phone', says: 'has left the property during curfew' },
  'Isolation Breach': { numbers: 'isolation_breach_phone', says: 'has left the property while in self-isolation' },
  'Welfare Alert': { numbers: 'welfare_alert_phone', says: 'may need help. Please check on them now' },
};

/** After a move the former property is told too: its staff may be on the way to the former room. */
export function alertAboutStatus(server: Server, id: number, status: string, formerProperty?: number) {
  // The status must be a key of `alerts`; for another one there is nothing to destructure and this
  // throws.
  const { numbers, says } = alerts[status]!;
  const resident = residentOf(server, id);
  send(server, [resident.property_id, formerProperty], numbers, `${status}: ${nameOf(resident)} ${says}.`);
}

export function alertAboutPoorAnswer(server: Server, id: number) {
  const resident = residentOf(server, id);
  // Also ends here for a resident without a property.
  if (!resident._property_id?.cyclical_welfare_notify_poor) return;
  send(server, [resident.property_id], 'welfare_alert_phone', `Welfare check: ${nameOf(resident)} has answered "Poor".`);
}

const residentOf = (server: Server, id: number) => server.records('Corvanta.Student').get(id, 'property');

const nameOf = ({ member_name, room_number, _property_id: property }: Row) =>
  `${member_name} (${[property?.name, room_number && `room ${room_number}`].filter(Boolean).join(', ')})`;

/** The numbers are kept as they were typed, with commas between them. */
function send(server: Server, properties: (number | undefined)[], key: string, body: string) {
  const typed = properties.map(id => server.records('Corvanta.AlertConfig').first({ property_id: id ?? '' })?.[key] ?? '').join();
  // Keyed by digits alone, so "0123 456" and "0123-456" get one text, even when two properties
  // list them. Entries without digits share the empty key, removed next.
  const numbers = new Map(typed.split(',').map(number => [number.replace(/\D/g, ''), number.trim()]));
  numbers.delete('');
  for (const to of numbers.values()) server.outbox.put({ kind: 'text', to, body });
}
