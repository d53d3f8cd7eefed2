import { Refused } from '../data';

/** The server knows a newer form of the record than this page does. */
export const isOutOfDate = (problem: unknown) => problem instanceof Refused && problem.answer.version && !problem.answer.errors;
