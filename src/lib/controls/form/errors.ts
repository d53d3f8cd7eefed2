import { AnyRecord } from '../../data';
import { relationOf, type Errors } from '../../entity';
import type { Control } from '../control';

/** Puts each message beside its field, and answers those that have none. */
export function placeErrors(controls: readonly Control[], record: AnyRecord | undefined, errors: Errors): string[] {
  return Object.entries(errors).flatMap(([key, message]) => placeError(controls, record, key.replace(/^_/, ''), message));
}

function placeError(controls: readonly Control[], record: AnyRecord | undefined, key: string, message: string): string[] {
  const control = controlFor(controls, record, key);
  if (control) {
    control.showRefusal(message);
    return [];
  }
  const [relation = '', ...path] = key.split('.');
  const parts = partsOf(record, relation);
  if (path.length) {
    // "member_id.email", or with the position in a list "addresses.0.postcode".
    const part = parts[/^\d+$/.test(path[0]!) ? Number(path.shift()) : 0];
    return part ? placeErrors(controls, part, { [path.join('.')]: message }) : [message];
  }
  const isOwned = record && relationOf(record.entity, key)?.field.owned;
  const refused = parts
    .filter(part => isOwned || part.isNew())
    .flatMap(part => {
      const own = record!.validatePart(part);
      return own ? [placeErrors(controls, part, own)] : [];
    });
  return refused.length ? refused.flat() : [message];
}

/** The server may name a field of a part as if it were the record's own. */
function controlFor(controls: readonly Control[], record: AnyRecord | undefined, key: string) {
  const named = controls.filter(control => control.name === key);
  return named.find(control => control.record === record) ?? (!record?.entity.fields[key] && named.length === 1 ? named[0] : undefined);
}

function partsOf(record: AnyRecord | undefined, key: string): readonly AnyRecord[] {
  const held = record && relationOf(record.entity, key) ? record.related(key) : undefined;
  return held instanceof AnyRecord ? [held] : (held?.models ?? []);
}
