/*
 * Supplies the examples with records and lists built on the spot: a draft with many kinds of
 * field, a list of properties, and a control that already shows a refusal. Callers pass only what
 * matters to their example.
 */
import type { Control } from '../lib/controls';
import { draft, listOf, type AnyRecord } from '../lib/data';
import { choice, flag, longText, many, number, one, richText, text, type Row } from '../lib/entity';

const fields = {
  firstname: text({ label: 'First name', required: true }),
  email: text({ pattern: 'email', message: 'Valid email is required' }),
  title: text(),
  price: number(),
  details: longText(),
  summary: richText(),
  published: flag(),
  status: choice([
    { value: 0, option: 'Open' },
    { value: 1, option: 'Completed' },
    { value: 2, option: 'Invalid' },
  ]),
  property_id: one('Corvanta.Property'),
  propertys: many('Corvanta.Property'),
};

/** A record with a field of each kind, which no server knows. */
export const sample = (values?: Row): AnyRecord => draft('Sample', { fields }, values);

/**
 * The names run out after five, so properties(7) ends with "House 6" and "House 7".
 */
const houses = ['Wattle House', 'Banksia Court', 'Boronia Mews', 'Grevillea Lane', 'Ironbark Tower'];

/** Their ids count from 1. */
export const properties = (count = houses.length) =>
  listOf(
    'Corvanta.Property',
    Array.from({ length: count }, (_, at) => ({ id: at + 1, name: houses[at] ?? `House ${at + 1}` })),
  );

/**
 * Hands back the same control, in its own type, so that an example can create and refuse it in one
 * expression.
 */
export function refused<Refusing extends Pick<Control, 'showRefusal'>>(control: Refusing, message: string) {
  control.showRefusal(message);
  return control;
}
