/** Whom a session belongs to. */
export interface Identity {
  user: number;
}

/** Who is asking. Features add what they know about people: `declare module '../person' { interface Person { … } }`. */
export interface Person extends Identity {
  /** 0 for a login without a member. */
  member: number;
  name: string;
  email: string;
  isAdministrator: boolean;
}
