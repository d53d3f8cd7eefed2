/*
 * Checks, by tables of input and expected result, how typed phone numbers become tel: addresses
 * and how typed links are completed.
 */
import { expect, test } from 'vitest';
import { callTo, completeAddress } from './address';

test.each([
  ['+44 (0)20 7946 0018', 'tel:+442079460018'],
  ['(+61) (0)412-345-678', 'tel:+61412345678'],
  ['(02) 9876 5432', 'tel:0298765432'],
  ['06.12.34.56.78', 'tel:0612345678'],
  ['030/1234567', 'tel:0301234567'],
  ['Mobile: 0412 345 678 / 02 9876 5432', 'tel:0412345678'],
  ['+91 98765 43210 ext. 12', 'tel:+919876543210'],
  ['none', undefined],
])('a press on the phone number "%s" calls %s', (phone, call) => {
  expect(callTo(phone)).toBe(call);
});

test.each([
  ['+61 (0)2 5550 0142', 'tel:+61255500142'],
  ['2026/27', '2026/27'],
  ['192.168.0.10', 'https://192.168.0.10'],
  ['example.org/2027', 'https://example.org/2027'],
])('the link "%s" leads to %s', (typed, address) => {
  expect(completeAddress(typed)).toBe(address);
});
