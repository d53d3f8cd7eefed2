import { castId, type Entity, type Errors, type Row } from '../entity';

/** The error for what the server, or the record's own rules, did not accept. Status 0: the server was not reached. */
export class Refused extends Error {
  /** The first message of each field. */
  readonly errors: Errors;

  /** `answer` is all that the server said: `message`, `errors`, `type`, `data`, `version`. */
  constructor(
    readonly status: number,
    readonly answer: Row = {},
    readonly statusText = '',
  ) {
    super(messageOf(status, answer, statusText));
    const fields = isRow(answer.errors) ? Object.entries(answer.errors) : [];
    this.errors = Object.fromEntries(fields.map(([key, texts]) => [key, String([texts].flat()[0])]));
  }
}

/** Whoever asked has stopped waiting; nobody needs to be told. */
export class Aborted extends Refused {
  constructor() {
    super(0, { message: 'The request was cancelled.' });
  }
}

export class NotReached extends Refused {
  constructor() {
    super(0, { message: 'The server could not be reached. Check your connection and try again.' });
  }
}

export const unreadable = (status: number) =>
  new Refused(status, { message: 'The answer of the server could not be read. Please try again.' });

/**
 * The error for an answer without the records that it should bring: it is no success, whatever its status says. Some servers refuse so, and
 * say why in its `message`. That counts as any other refusal.
 */
export const withoutRecord = (answer: unknown) => (isRow(answer) && answer.message ? new Refused(422, answer) : unreadable(200));

/** Statuses that tell of the line or the session, and say nothing about what was asked. */
const passing = [401, 408, 429, 502, 503, 504];

/** Whether the server has said no, so that trying again cannot help. */
export const isRefusal = (problem: unknown): problem is Refused =>
  problem instanceof Refused && problem.status >= 400 && !passing.includes(problem.status);

/** The request had no answer, or none of the site's own. */
export const isUnanswered = (problem: unknown): problem is Refused =>
  problem instanceof Refused && (!problem.status || !Object.keys(problem.answer).length);

/** What was asked for is not there, so that asking again cannot help. Only the site's own server can know: a proxy has a 404 of its own. */
export const isMissing = (problem: unknown) => problem instanceof Refused && problem.status === 404 && !isUnanswered(problem);

/** It is closed to this person. Another try has the same rights. */
export const isClosed = (problem: unknown) => problem instanceof Refused && problem.status === 403;

export const missing = ({ label }: Entity) =>
  new Refused(404, { message: `This ${label.toLowerCase()} is not there. It may have been deleted.` });

/** The response to a request for a stored record; nothing where there is none, which an operator's server may say without a 404. */
export function foundIn<Answer>(answer: Answer) {
  if (!answer || typeof answer !== 'object') return answer || undefined;
  if ('id' in answer) return castId(answer.id) ? answer : undefined;
  if ('message' in answer && answer.message) throw withoutRecord(answer);
  return Object.keys(answer).length ? answer : undefined;
}

/** For `catch`: a record that is not there is nothing, and no failure. */
export function unlessMissing(problem: unknown) {
  if (isMissing(problem)) return undefined;
  throw problem;
}

/** For `catch`: what is closed to this person is left out, and no failure. */
export function unlessClosed(problem: unknown) {
  if (isClosed(problem)) return undefined;
  throw problem;
}

/** For `catch`: what the server says no to is left out, and no failure. */
export function unlessRefused(problem: unknown) {
  if (isRefusal(problem)) return undefined;
  throw problem;
}

/** The record in a response. An operator's server may write "no record" as an empty list. */
export function rowOf(answer: unknown): Row {
  if (Array.isArray(answer) && !answer.length) return {};
  if (!isRow(answer)) throw unreadable(200);
  return answer;
}

/** The records in a response, each of them once: a server that joins tables may answer one for every match. */
export function rowsOf(answer: unknown): Row[] {
  if (!Array.isArray(answer) || !answer.every(isRow)) throw withoutRecord(answer);
  return [...new Map(answer.map(row => [row.id ? String(row.id) : row, row])).values()];
}

const isRow = (value: unknown): value is Row => !!value && typeof value === 'object' && !Array.isArray(value);

function messageOf(status: number, { message }: Row, statusText: string) {
  if (typeof message === 'string' && message) return message;
  if (status === 413) return 'This is too large to be sent.'; // A proxy's own refusal, for which HTTP/2 has no words.
  return status && statusText ? `Error (${status}): ${statusText}` : 'An unknown error has occurred.';
}

/** The server knows a newer form of the record than this page does. */
export const isOutOfDate = (problem: unknown) =>
  problem instanceof Refused && !!problem.answer.version && !Object.keys(problem.errors).length;
