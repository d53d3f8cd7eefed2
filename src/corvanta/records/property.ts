import { baseOf, behave, valuesIn, type AnyRecord } from '../../lib/data';
import { compareIds, isOn, type Id, type Row } from '../../lib/entity';
import { shared } from '../state/shared';
import { nameToldApart } from './namesakes';

/** Without tracking there is nothing to opt out of. */
export const noOptOut = { allow_optout: 0, opt_out_in: null } as const;

/** Whatever screen moves or deletes it, its team follows it, and a nameless portfolio that only stood for it goes. */
export class Property extends baseOf('Corvanta.Property') {
  override get displayText(): string {
    return nameToldApart(this, super.displayText, shared?.currentProperties, shared?.currentPortfolios.get(this.get('portfolio_id')));
  }

  override async save(...given: Parameters<AnyRecord['save']>) {
    const [values, options] = valuesIn(given);
    const former = this.storedPortfolio;
    const next: Row = { portfolio_id: this.get('portfolio_id'), ...values };
    const answer = await super.save({ ...values, ...this.optOutAfter(values) }, options);
    if (former && !compareIds(former, next.portfolio_id)) await (await import('./moved-property')).followProperty(this, former);
    return answer;
  }

  override async destroy(...given: Parameters<AnyRecord['destroy']>) {
    const former = this.storedPortfolio;
    await super.destroy(...given);
    if (former) await (await import('./moved-property')).dropNameless(former);
    return this;
  }

  /** What goes with switches that these values leave off. A rule that stayed would opt out the adults who move in later. */
  private optOutAfter(values: Row): Row | undefined {
    const next: Row = { ...(this.isNew() && this.entity.initial), ...this.attributes, ...values };
    const isOff = (key: string) => next[key] !== undefined && !isOn(next[key]);
    const isSet = (key: string) => key in values || this.changed?.has(key);
    if (isSet('location_tracking') && isOff('location_tracking')) return noOptOut;
    if ((isSet('allow_optout') || isSet('opt_out_in')) && isOff('allow_optout')) return { opt_out_in: null };
  }

  private get storedPortfolio() {
    const change = this.changed?.get('portfolio_id');
    return (change ? change.stored : this.get('portfolio_id')) as Id | null;
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.Property': Property;
  }
}
behave('Corvanta.Property', Property);
