import type { Entity } from './catalogue';
import type { Row } from './fields';
import { castId } from './ids';
import { isEmpty } from './values';

/** What a record is about to have that no other one may have beside it. */
export interface Claim {
  key: string;
  /** What the other one would have. */
  where: Row;
  /** Whether it is a mark, as that of the home page, which the record has just been given. The other one loses it; all else is refused. */
  isMark: boolean;
  /** Says whose it is already. */
  refusal(owner: string): string;
}

/** The claims of a record that is about to be saved, of which these keys have changed. No, 0 and nothing may be had by any number. */
export function claimsOf({ fields, unique = {} }: Entity, values: Row, changed: readonly string[]): Claim[] {
  return Object.entries(unique).flatMap(([key, rule]) => {
    const { says, within } = rule!;
    const isClaimed = !isEmpty(values[key]) && Number(values[key]) !== 0;
    const standsAlone = within && !castId(values[within]);
    if (!isClaimed || standsAlone || ![key, within].some(one => one && changed.includes(one))) return [];
    const where = { [key]: values[key], ...(within && { [within]: values[within] }) };
    const isMark = fields[key]!.kind === 'flag' && changed.includes(key);
    return { key, where, isMark, refusal: owner => `${owner} ${says} already.` };
  });
}

/** Whether a record has what another one claims. A filter may have found more than was asked for. */
export const hasClaimed = (record: Row, { where }: Claim) =>
  Object.entries(where).every(([key, value]) => lowered(record[key]) === lowered(value));

const lowered = (value: unknown) => String(value ?? '').toLowerCase();
