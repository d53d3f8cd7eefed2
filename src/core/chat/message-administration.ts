import type { AdminExtension } from '../../lib/admin';
import { TextArea, control } from '../../lib/controls';
import type { RecordOf } from '../../lib/data';
import { generateUuid } from '../../lib/entity';
import { escape, unescape } from '../../lib/text';

/** A message is stored escaped, and edited as it was typed. A rich-text editor would leave its tags in the conversation. */
const MessageText = control('TextArea', {
  ...TextArea.definition,
  read: unescape,
  write: text => ({ message: escape(text) }),
});

export default {
  fields: () => ({ message: { control: MessageText, width: '' } }),
  beforeSave: draft => draft.isNew() && draft.set({ uuid: draft.get('uuid') ?? generateUuid() }),
} satisfies AdminExtension<RecordOf<'Core.ChatMessage'>>;
