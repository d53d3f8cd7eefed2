import { entity, one, text, tile } from '../../lib/entity';

/** The room changes that a person may see, and the documents of each. */
export const RoomChangeDocumentsTile = tile({ load: () => import('./screens') });

/** The administration of the documents that are filled in for room changes. */
export const RoomChangeDocumentSettingsTile = tile({ load: () => import('./administration') });

/** Sends a submission to somebody. Made without a connection, it waits on the device behind its submission. */
export const SubmissionEmail = entity({
  display: 'email',
  fields: {
    submission_id: one('Core.Submission', { required: true, far: false }),
    name: text({ required: true }),
    email: text({ required: true, pattern: 'email' }),
    user_id: one('Core.User', { far: false, control: false }),
  },
  access: { read: ['self'], write: { self: 'all' } },
  local: { sequence: 90, customSync: true },
  admin: false,
});

/** What the check-in asks for in a table. Such records are kept only inside the answer. */
export const EmergencyContact = entity({
  display: 'name',
  stored: false,
  fields: { name: text({ required: true, tip: false }), phone: text({ required: true, tip: false, controlOptions: { fieldType: 'tel' } }) },
});
