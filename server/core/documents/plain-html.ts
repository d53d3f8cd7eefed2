import { html } from 'hono/html';
import type { Row } from '../../database';
import type { EntityRules } from '../../records';

/** A submission's answers as markup, for whoever may read the submission. */
export const plainHtmlRules: EntityRules = {
  expands: {
    plainhtml(rows, { server }) {
      for (const row of rows) {
        const answers = server.records('Core.SubmissionData').list({ submission_id: row.id, sort: 'id' });
        row.plainhtml = String(html`<dl>${answers.map(answerMarkup)}</dl>`);
      }
    },
  },
};

const answerMarkup = ({ question_name, data }: Row) => html`<dt>${question_name}</dt><dd>${textOf(data)}</dd>`;

const textOf = (data: unknown): string =>
  data && typeof data === 'object' ? Object.values(data).map(textOf).filter(Boolean).join(', ') : String(data ?? '');
