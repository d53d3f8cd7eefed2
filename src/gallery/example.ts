import type { TemplateResult } from 'lit-html';
import { View, type AnyView } from '../lib/views';

/** One part in one state. Each call makes it anew, with records of its own. */
export type Example = () => AnyView | TemplateResult;

/** Examples that stand together on one card, by the name of their state. */
export interface Group {
  title: string;
  /** The names that a developer would look for. */
  note?: string;
  /** Takes the whole width and stands on the page's ground, as lists and tables do. */
  isWide?: boolean;
  examples: { [state: string]: Example };
}

/** Every group that a file in `examples/` exports is shown on that file's page. */
export const group = <const Given extends Group>(given: Given) => given;

export function viewOf(example: Example): AnyView {
  const made = example();
  return made instanceof View ? made : new Drawing({ template: made });
}

class Drawing extends View<{ template: TemplateResult }> {
  override template() {
    return this.options.template;
  }
}
