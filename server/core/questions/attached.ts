import { unescape } from 'node:querystring';
import type { Row } from '../../database';
import { largestUpload } from '../../files/store';
import { Problem } from '../../problem';
import type { EntityRules } from '../../records';
import { keepUpload } from './markdown';

const longestTitle = 255;
/** Of a file's content as a text, which is longer by a third and more. */
const longestData = 2 * largestUpload;

/** A file that was picked for an answer travels inside it. Its content goes to the store, and the answer keeps its name there. */
export const attachedFileRules: EntityRules = {
  beforeSave({ values }, caller) {
    const { server } = caller;
    const store = (given: unknown) => {
      const row = given as Row | null;
      if (!row || typeof row !== 'object' || !('file' in row) || !/^data(:|%3A)/i.test(String(row.data))) return given;
      if (row.data.length > longestData) throw new Problem(413, 'This file is too large.');
      const data = row.data.includes('%') ? unescape(row.data) : row.data; // It takes as long as all the rest.
      const title = String(row.name || row.file).slice(0, longestTitle);
      const { id, file, name, size, type } = server.records('Core.File').save({ name: title, data });
      keepUpload(server, file, name);
      return { ...row, id, file, name, size, type, data: false };
    };
    if (values.data) values.data = Array.isArray(values.data) ? values.data.map(store) : store(values.data);
  },
};
