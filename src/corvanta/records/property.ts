import { baseOf, behave, valuesIn, type AnyRecord } from '../../lib/data';
import { compareIds, isOn, type Id, type Row } from '../../lib/entity';

/** Without tracking there is nothing to opt out of. */
export const noOptOut = { allow_optout: 0, opt_out_in: null } as const;

/** Whatever screen moves or deletes it, its team follows it, and a nameless portfolio that only stood for it goes. */
export class Property extends baseOf('Corvanta.Property') {
  override async save(...given: Parameters<AnyRecord['save']>) {
    const [values, options] = valuesIn(given);
    const former = this.storedPortfolio;
    const next: Row = { portfolio_id: this.get('portfolio_id'), location_tracking: this.get('location_tracking'), ...values };
    const isSwitchedOff = (this.changed?.has('location_tracking') || 'location_tracking' in values) && !isOn(next.location_tracking);
    const answer = await super.save(isSwitchedOff ? { ...values, ...noOptOut } : values, options);
    if (former && !compareIds(former, next.portfolio_id)) await (await import('./moved-property')).followProperty(this, former);
    return answer;
  }

  override async destroy(...given: Parameters<AnyRecord['destroy']>) {
    const former = this.storedPortfolio;
    await super.destroy(...given);
    if (former) await (await import('./moved-property')).dropNameless(former);
    return this;
  }

  private get storedPortfolio() {
    return (this.changed?.has('portfolio_id') ? this.stored?.portfolio_id : this.get('portfolio_id')) as Id | null;
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.Property': Property;
  }
}
behave('Corvanta.Property', Property);
