import { noChange } from 'lit-html';
import { Directive, directive, type ElementPart } from 'lit-html/directive.js';

/** What is not set or false is left out; true is an attribute without a value. */
export interface Attributes {
  [name: string]: string | number | boolean | null | undefined;
}

class AttributesDirective extends Directive {
  private last: Attributes = {};

  render(_given: Attributes) {
    return noChange;
  }

  override update({ element }: ElementPart, [given]: [Attributes]) {
    for (const name in { ...this.last, ...given }) {
      const value = given[name];
      if (value === this.last[name]) continue;
      if (value == null || value === false) element.removeAttribute(name);
      else element.setAttribute(name, value === true ? '' : String(value));
    }
    this.last = given;
    return noChange;
  }
}

/** For attributes whose names the template does not know: `<button ${attributes(given)}>`. */
export const attributes = /* @__PURE__ */ directive(AttributesDirective);
