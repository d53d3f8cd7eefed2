import { text } from '../lib/entity';

/** The field `_version`, with which some kinds of record are sent. The client never reads it. */
export const recordVersion = text({ initial: '1.0.2', control: false });
