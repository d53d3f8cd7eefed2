import type { Row } from '../../database';
import { parseXml, type XmlElement } from './xml';

/** "says nothing": there is no condition, or a block that this server does not know. Such a rule lets the move pass. */
export type Verdict = 'holds' | 'fails' | 'says nothing' | 'unreadable';

/** What a rule's blocks say of an item. They are read as data: the rule's `code` is never run. */
export function verdictOn(xml: string | null | undefined, item: Row): Verdict {
  if (!xml?.trim()) return 'says nothing';
  const root = parseXml(xml);
  if (root?.name !== 'xml') return 'unreadable';
  const conditions = root.children.filter(block => typeOf(block) === 'workflow_controls_if');
  if (!conditions.length || !isKnown(root)) return 'says nothing';
  return conditions.every(block => valueOf(block, item)) ? 'holds' : 'fails';
}

interface Block {
  field(name: string): string;
  /** The value of the block in this socket; nothing when the socket is empty. */
  input(name: string): unknown;
}

const comparisons: { [operator: string]: (order: number) => boolean } = {
  EQ: order => order === 0,
  NEQ: order => order !== 0,
  LT: order => order < 0,
  LTE: order => order <= 0,
  GT: order => order > 0,
  GTE: order => order >= 0,
};

/** What each type of block says of an item. Empty sockets count as they do in the generated code. */
const meanings: { [type: string]: (block: Block, item: Row) => unknown } = {
  workflow_controls_if: ({ input }) => input('IF'),
  workflow_attribute: ({ field }, item) => own(item, field('NAME')) ?? null,
  math_number: ({ field }) => Number(field('NUM')),
  logic_compare: ({ field, input }) => own(comparisons, field('OP'))?.(orderOf(input('A') ?? 0, input('B') ?? 0)),
  logic_operation({ field, input }) {
    const given = [input('A'), input('B')].filter(value => value !== undefined);
    return field('OP') === 'OR' ? given.some(Boolean) : given.length > 0 && given.every(Boolean);
  },
};

function valueOf(block: XmlElement, item: Row): unknown {
  const child = (kind: string, name: string) => block.children.find(one => one.name === kind && one.attributes.get('name') === name);
  const field = (name: string) => child('field', name)?.text ?? '';
  const input = (name: string) => {
    const inner = child('value', name)?.children.findLast(typeOf); // A block stands after the placeholder that it covers.
    return inner && valueOf(inner, item);
  };
  return meanings[typeOf(block)!]!({ field, input }, item);
}

/** Compares two values as numbers where both are, and else as texts. */
function orderOf(a: unknown, b: unknown) {
  const difference = Number(a) - Number(b);
  if (!Number.isNaN(difference)) return difference;
  const [one, other] = [String(a), String(b)];
  return one === other ? 0 : one < other ? -1 : 1; // "localeCompare" takes minutes for a text of accents.
}

const typeOf = ({ name, attributes }: XmlElement) => (name === 'block' || name === 'shadow' ? attributes.get('type') : undefined);
const isKnown = (element: XmlElement): boolean =>
  (!typeOf(element) || !!own(meanings, typeOf(element)!)) && element.children.every(isKnown);
/** The entry of a table under a name from data, which may be "constructor". */
const own = <Value>(table: { [name: string]: Value }, name: string) => (Object.hasOwn(table, name) ? table[name] : undefined);
