export interface Details {
  /** By field. */
  errors?: { [field: string]: string | string[] };
  /** Tells the client which of several refusals this is: "TwoFaRequiredException". */
  type?: string;
  data?: unknown;
  [more: string]: unknown;
}

type Status = 400 | 401 | 402 | 403 | 404 | 409 | 410 | 413 | 422 | 429 | 500;

/** What the person who asked is told. Anything else that goes wrong is only written down. */
export class Problem extends Error {
  constructor(
    readonly status: Status,
    message: string,
    readonly details: Details = {},
  ) {
    super(message);
  }

  get answer() {
    const errors = Object.entries(this.details.errors ?? {}).map(([field, texts]) => [field, [texts].flat()]);
    return { ...this.details, message: this.message, errors: Object.fromEntries(errors) };
  }
}

/** A refusal for one field, beside which a form shows it. */
export const faultAt = (field: string, message: string) => new Problem(422, message, { errors: { [field]: message } });

export const signInFirst = () => new Problem(401, 'Please sign in first.');
