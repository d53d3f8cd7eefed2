import { expect, test } from 'vitest';

const sheets = import.meta.glob<string>('../**/*.css', { query: '?inline', import: 'default', eager: true });

/** The full selectors of all rules, with those of the rules around them. */
function selectorsIn({ cssRules }: CSSStyleSheet | CSSGroupingRule, around = ''): string[] {
  return [...cssRules].flatMap(rule => {
    const own = rule instanceof CSSStyleRule ? rule.selectorText : '&';
    const selector = own.includes('&') ? own.replaceAll('&', around) : `${around} ${own}`;
    return [selector, ...('cssRules' in rule ? selectorsIn(rule as CSSGroupingRule, selector) : [])];
  });
}

/** Whether a rule styles what lies beyond a `:has()` and has neither class nor tag, as "ul:has(li) > *" does. */
function restylesAll(selector: string) {
  let flat = selector.replace(/"[^"]*"/g, '');
  const flatten = (part: string) => (/^:has|HAS/.test(part) ? 'HAS' : part.startsWith(':not') ? '' : 'other');
  while (flat.includes('(')) flat = flat.replace(/:[\w-]+\([^()]*\)/g, flatten);
  return flat.split(',').some(one => /HAS.*[ >+~](\*|:[\w-]+)*$/.test(one));
}

test('no rule has the browser restyle the whole page for each new row', () => {
  const selectors = Object.values(sheets).flatMap(text => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    return selectorsIn(sheet);
  });
  expect(selectors.length).toBeGreaterThan(1000);
  expect(selectors.filter(restylesAll)).toEqual([]);
});
