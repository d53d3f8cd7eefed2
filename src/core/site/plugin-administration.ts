import type { AdminExtension } from '../../lib/admin';
import { Refused, type RecordOf } from '../../lib/data';
import { features } from '../../lib/shell';

/** An app whose version is below this one signs its person out until it has been updated. Without a newer app nobody could come back. */
export default {
  beforeSave(plugin) {
    const feature = features.find(({ name }) => name === plugin.get('name'));
    const newest = feature?.modelVersion ?? 1;
    if (!feature || Number(plugin.get('model_version')) <= newest || !plugin.changedKeys().includes('model_version')) return;
    const model_version = `The newest app has version ${newest}. With a higher one here, everybody would be logged out of theirs.`;
    throw new Refused(422, { message: 'Please check your form', errors: { model_version } });
  },
} satisfies AdminExtension<RecordOf<'Core.Plugin'>>;
