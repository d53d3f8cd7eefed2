import { Refused, type SaveOptions } from '../../../../lib/data';
import { compareIds, isOn } from '../../../../lib/entity';
import { confirm } from '../../../../lib/views';
import { isIsolating, optsOut, statusAfter } from '../../../values';
import { propertyOf, type Resident } from '../given';

const expand = ['member_id'] as const;
export const noIsolation = { self_isolating: 0, self_isolation_start: null, self_isolation_end: null } as const;

/** The saves of one form. */
export class Saving {
  isEmailTaken = false;
  private hasOfferedCurfew = false;
  /** As the form was opened with it. Since then a colleague may have moved them, which is no move of this form's. */
  private readonly stored: Resident;

  constructor(resident: Resident) {
    this.stored = resident.copy();
  }

  async save(draft: Resident) {
    const isMoving = draft.isNew() || !compareIds(draft.get('property_id'), this.stored.get('property_id'));
    // Its rules may have been switched on since this page came.
    if (isMoving) await propertyOf(draft)?.fetch({}, { suppressSpinner: true });
    this.followOptOutRule(draft);
    return draft.isNew() ? this.add(draft) : this.update(draft, isMoving);
  }

  private async add(draft: Resident) {
    const rules = await this.moveIn(draft);
    this.isEmailTaken = false;
    await draft.save({ ...rules, ...statusAfter.monitoring(isMonitored(draft)) }, { expand }).catch(problem => {
      this.isEmailTaken = problem instanceof Refused && Object.keys(problem.errors).some(key => key.endsWith('email'));
      throw problem;
    });
  }

  private async update(draft: Resident, isMoving: boolean) {
    const rules = isMoving ? await this.moveIn(draft) : {};
    const amend: SaveOptions['amend'] = (body, latest) => ({
      ...body,
      ...statusAfter.monitoring(isOn(body.curfew_configuration), latest),
      ...(isOn(body.self_isolating) && !isIsolating({ get: key => body[key] }) && noIsolation), // One that is over reads as off.
    });
    // Not the draft: after a failure they may stay where they are.
    draft.take(await draft.copy().save({ ...rules, ...changedIsolation(draft) }, { expand, amend }));
  }

  /** Answers what the property has switched on: it holds for whoever moves in. */
  private async moveIn(draft: Resident) {
    const property = propertyOf(draft);
    if (property?.get('curfew_start')) await this.offerCurfew(draft);
    return property ? { location_tracking: property.get('location_tracking') } : {};
  }

  /** The rule goes by property and age. As long as it says the same of a resident, they keep what they have chosen. */
  private followOptOutRule(draft: Resident) {
    const [isOut, wasOut] = [draft, this.stored].map(resident => optsOut(resident, propertyOf(resident)?.get('opt_out_in')));
    draft.set({ opt_out: isOut === wasOut ? this.stored.get('opt_out') : isOut ? 1 : 0 });
  }

  private async offerCurfew(draft: Resident) {
    if (this.hasOfferedCurfew || isMonitored(draft)) return;
    this.hasOfferedCurfew = true;
    if (await confirm('Curfew applied for this property. Do you want to turn on for this resident?'))
      draft.set({ curfew_configuration: 1 });
  }
}

/** An isolation that was started or changed here holds as a whole: a colleague may have ended the last one meanwhile. */
function changedIsolation(draft: Resident) {
  const isChanged = draft.changedKeys().some(key => key in noIsolation);
  if (!isChanged || !isIsolating(draft)) return {};
  const keys = ['self_isolating', 'self_isolation_start', 'self_isolation_end', 'curfew_configuration'] as const;
  return Object.fromEntries(keys.map(key => [key, draft.get(key)]));
}

const isMonitored = (resident: Resident) => isOn(resident.get('curfew_configuration'));
