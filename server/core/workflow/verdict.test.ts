/*
 * Builds small rules as XML text and checks which verdict each one gets for one fixed item. The
 * helpers nest: an attribute and a number go into a comparison, comparisons go into an operation,
 * and each condition gets an "if" block of its own under one root. The cases run from plain
 * comparisons over empty sockets and unknown blocks to text that cannot be parsed.
 */
import { expect, test } from 'vitest';
import { verdictOn } from './verdict';

const block = (type: string, inside = '') => `<block type="${type}">${inside}</block>`;
const attribute = (name: string) => block('workflow_attribute', `<field name="NAME">${name}</field>`);
const number = (value: number) => block('math_number', `<field name="NUM">${value}</field>`);
const joined = (type: string) => (a: string, operator: string, b: string) =>
  block(type, `<field name="OP">${operator}</field><value name="A">${a}</value><value name="B">${b}</value>`);
const [compare, operation] = [joined('logic_compare'), joined('logic_operation')];
const rule = (...conditions: string[]) =>
  `<xml>${conditions.map(condition => block('workflow_controls_if', `<value name="IF">${condition}</value>`)).join('\n')}</xml>`;
/**
 * The item has its rooms as the text "10". As numbers 10 is above 9, but as texts "10" sorts
 * before "9", so both verdicts would swap.
 */
const [yes, no] = [compare(attribute('rooms'), 'GT', number(9)), compare(attribute('rooms'), 'LTE', number(9))];

test.each([
  ['numbers are compared as numbers', rule(yes), 'holds'],
  ['every "if" must hold', rule(yes, no), 'fails'],
  ['and', rule(operation(yes, 'AND', no)), 'fails'],
  ['or', rule(operation(no, 'OR', yes)), 'holds'],
  ['an empty "if"', rule(''), 'fails'],
  ['a name with a quote', rule(compare(attribute('it&apos;s &quot;x&quot;'), 'EQ', number(1))), 'holds'],
  ['a name that every object has', rule(attribute('constructor')), 'fails'],
  ['another block', rule(operation(no, 'AND', block('text'))), 'says nothing'],
  ['no blocks', '<xml xmlns="urn:blocks"/>', 'says nothing'],
  ['no rule', null, 'says nothing'],
  ['cut off', rule(yes).slice(0, -9), 'unreadable'],
  ['no XML', 'return true;', 'unreadable'],
  ['nested without end', `<xml>${'<a>'.repeat(50_000)}`, 'unreadable'],
])('%s', (_, xml, verdict) => expect(verdictOn(xml, { rooms: '10', 'it\'s "x"': 1 })).toBe(verdict));
