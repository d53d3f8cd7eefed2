import { text } from '../lib/entity';

/** The field `_version`, by which the server may refuse records of a client that is too old. The client never reads it. */
export const recordVersion = text({ initial: '1.0.2', control: false, stamped: true });
