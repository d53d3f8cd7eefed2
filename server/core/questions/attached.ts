import { unescape } from 'node:querystring';
import type { Row } from '../../database';
import type { EntityRules } from '../../records';
import { keepUpload } from './markdown';

const longestTitle = 255;

/** A file that was picked for an answer travels inside it. Its content goes to the store, and the answer keeps its name there. */
export const attachedFileRules: EntityRules = {
  beforeSave({ values }, caller) {
    const { server } = caller;
    const store = (given: unknown) => {
      const row = given as Row | null;
      if (!row || typeof row !== 'object' || !('file' in row) || !/^data(:|%3A)/i.test(String(row.data))) return given;
      const data = row.data.includes('%') ? unescape(row.data) : row.data; // It takes as long as all the rest.
      const title = String(row.name || row.file).slice(0, longestTitle);
      const { id, file, name, size, type } = server.records('Core.File').save({ name: title, data });
      keepUpload(server, file, name);
      return { ...row, id, file, name, size, type, data: false };
    };
    if (values.data) values.data = Array.isArray(values.data) ? values.data.map(store) : store(values.data);
  },
};
