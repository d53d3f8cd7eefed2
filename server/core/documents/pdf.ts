/*
 * Answers requests for two kinds of PDF, both drawn on a `Paper`: a submission with its answers,
 * and a published version as an empty form. Each route first finds the record through the caller's
 * own records, so their rights decide whether anything is drawn. What belongs to a submission,
 * such as its document's settings, is then read through the server's records.
 */
import { Readable } from 'node:stream';
import type { Context } from 'hono';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller } from '../../records';
import type { Server } from '../../server';
import { contentFor } from '../files/uploads';
import { Paper } from './paper';
import { answersBySlide, picturesOf } from './plain-html';
import { slidesIn } from './slides';

const folder = '/site/files/Core';
/**
 * "Move-in Check" in version 7 becomes `move_in_check-007.pdf`. A name without Latin letters or
 * digits leaves `-007.pdf`, which the route still accepts.
 */
const fileOf = ({ name, version }: Row) =>
  `${
    name
      .toLowerCase()
      .match(/[a-z0-9]+/g)
      ?.join('_') ?? ''
  }-${`000${version}`.slice(-3)}.pdf`;

/** With the id, since two documents may have one name. */
export const pdfAddressOf = (version: Row) => `${folder}/${fileOf(version)}?id=${version.id}`;

/** The PDFs of submissions and of versions, written when they are asked for, and only for somebody who may read the record. */
export function servePdfs(server: Server) {
  server.app.get(`${folder}/submission/:file{[0-9]+\\.pdf}`, async c => {
    const submission = server
      .callerOf(c)
      .records('Core.Submission')
      .get(Number.parseInt(c.req.param('file')));
    // The paper is complete before `send` begins, so a text that is refused ends in an error and
    // not in half a file.
    return send(c, await submissionPdf(c, server, submission));
  });

  server.app.get(`${folder}/:file{[^/]*-[0-9]+\\.pdf}`, async c => {
    const caller = server.callerOf(c);
    const published = caller.records('Core.Document').list({ published: 1, id: c.req.query('id'), sort: 'id' });
    // The document's own row can be published too, and `instance_id` tells versions from it. With
    // an id the file name is not compared, so an address outlives a renaming; without one, the
    // first match by id is taken.
    const version = published.find(one => one.instance_id && (c.req.query('id') || fileOf(one) === c.req.param('file')));
    if (!version) throw new Problem(404, 'This file is not there.');
    return send(c, await versionPdf(caller, version));
  });
}

const send = (c: Context, content: Readable) =>
  c.body(Readable.toWeb(content) as ReadableStream, 200, { 'content-type': 'application/pdf', 'cache-control': 'private, no-store' });

/** The questions, to be filled in by hand. */
async function versionPdf(caller: Caller, { name, version, description, content_area_id }: Row) {
  const paper = await Paper.headed(name, [`Version ${version}`, description]);
  for (const slide of slidesIn(caller, [content_area_id]).get(content_area_id)!) {
    await paper.heading(slide.name);
    // A tile without a question still gets an empty title and a line to write on.
    for (const { _question: question } of slide._slide_questions) {
      const options: Row[] = question?._question_options ?? [];
      await paper.question(
        `${question?.name ?? ''}${question?.required ? ' *' : ''}`,
        options.map(({ option }) => option),
      );
    }
  }
  return paper.end();
}

async function submissionPdf(c: Context, server: Server, { id, created, modified, score, content_area_id }: Row) {
  // The last row has the highest version. If none is found, the PDF goes on without a version line
  // and is titled "Submission".
  const version = server
    .records('Core.Document')
    .list({ content_area_id: content_area_id ?? -1, sort: 'version' })
    .at(-1);
  // Name, score setting and layout come from the document itself, not from its version.
  const document = version && server.records('Core.Document').get(version.instance_id ?? version.id);
  const slides = answersBySlide(server.callerOf(c), id);
  // `Paper.headed` drops the entries that are falsy. A submission without a score shows 0 if the
  // document includes scores.
  const about = [
    version && `Version ${version.version}`,
    `Submission ${id}, ${created}`,
    modified > created && `Last saved ${modified}`, // Answers can be corrected after they were signed.
    document?.include_score && `Score: ${score ?? 0}`,
  ];
  const paper = await Paper.headed(document?.name ?? 'Submission', about);
  for (const { name, answers } of slides) {
    if (name) await paper.heading(name);
    for (const answer of answers) {
      // Each picture is a function that `Paper` calls inside its own `try`, so a failed read costs
      // that picture and not the PDF.
      const pictures = picturesOf(answer).map(
        ({ file, data }) =>
          () =>
            data ? Buffer.from(data.slice(data.indexOf(',') + 1), 'base64') : contentFor(c, server, 'files', file!),
      );
      await paper.answer(answer.name, answer.text, pictures, { isBeside: !!document?.tabular_pdf });
    }
  }
  return paper.end();
}
