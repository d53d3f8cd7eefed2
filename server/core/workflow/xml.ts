/**
 * Turns XML text into a tree in one pass: a pattern cuts the text into tags and texts, and a stack
 * has the elements that are still open, above a nameless one that collects the root. A closing tag
 * must match the top of the stack. Any other sign, too deep a nesting, an element left open or a
 * second root gives nothing instead of an error.
 */
export interface XmlElement {
  name: string;
  attributes: Map<string, string>;
  children: XmlElement[];
  text: string;
}

const tokens = /<(\/?)([\w:-]+)((?:\s+[\w:-]+=(?:"[^"]*"|'[^']*'))*)\s*(\/?)>|([^<]+)|</g;
const deepest = 200;

/** The root of the plain XML that the rule editor writes: elements, attributes and text. Nothing for anything else. */
export function parseXml(xml: string): XmlElement | undefined {
  const open = [elementOf('', '')];
  for (const [, closes, name, attributes, isEmpty, text] of xml.matchAll(tokens)) {
    const parent = open.at(-1)!;
    if (text) parent.text += decoded(text);
    else if (!name || open.length > deepest || (closes && parent.name !== name)) return;
    else if (closes) open.pop();
    else {
      const element = elementOf(name, attributes!);
      parent.children.push(element);
      if (!isEmpty) open.push(element);
    }
  }
  return open.length === 1 && open[0]!.children.length === 1 ? open[0]!.children[0] : undefined;
}

function elementOf(name: string, written: string): XmlElement {
  const pairs = [...written.matchAll(/([\w:-]+)=("[^"]*"|'[^']*')/g)];
  return { name, attributes: new Map(pairs.map(([, key, value]) => [key!, decoded(value!.slice(1, -1))])), children: [], text: '' };
}

const signs: { [name: string]: string } = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" };
/**
 * One pass decodes each sign once: "&amp;lt;" becomes "&lt;" and not "<".
 */
const decoded = (text: string) =>
  text.replace(/&(?:(lt|gt|amp|quot|apos)|#(\d{1,5}));/g, (_, name, code) => signs[name] ?? String.fromCodePoint(Number(code)));
