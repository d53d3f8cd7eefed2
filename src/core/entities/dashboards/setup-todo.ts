import { entity, flag, longText, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

const todoFields = (kind: string) => ({
  is_active: flag({ initial: 1, label: 'Is Active', tip: `Is this ${kind} active or not?` }),
  name: text({ length: [0, 255], tip: 'The name of the setup todo' }),
  setup_message: longText({ label: 'Setup Message', tip: 'What should the user do as part of the setup' }),
  url: text({ pattern: 'url', label: 'URL', tip: 'The URL with instructions of what todo' }),
});

/** One task of setting a site up, for administrators. It stands on the dashboard until it is marked done. */
export const SetupTodo = entity({
  display: 'name',
  fields: todoFields('setup todo'),
  admin: { columns: ['name', 'url', 'is_active'], expand: ['all'], staysAfterEdit: true },
});

/** A setup task as a second resource holds it, with the same fields. Only its administration reads it. */
export const SetupTodoMessage = entity({
  display: 'name',
  fields: { ...todoFields('setup todo message'), _version: recordVersion },
  local: {},
  admin: { columns: ['name', 'url', 'is_active'], filters: [], editCancel: false },
});
