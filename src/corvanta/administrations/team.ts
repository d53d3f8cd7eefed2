/*
 * Limits a team's name to 25 characters, only while creating it.
 */
import type { AdminExtension } from '../../lib/admin';

export default {
  fields: (_, kind) => ({ name: kind === 'create' ? { maxlength: 25 } : {} }),
} satisfies AdminExtension;
