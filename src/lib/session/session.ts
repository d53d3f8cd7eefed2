import { config } from '../config';
import { recordOf, type RecordOf } from '../data';
import { castId, type Id, type Row } from '../entity';
import { withoutSecrets } from './secrets';
import { store, stored } from './storage';

/** An account as a login answers it, as the app stores it and as a portal page carries it. */
export interface SignedInUser extends Row {
  id: Id;
  _member?: Row & { id: Id };
  _groups?: { id: Id; name?: string }[];
  subdomain?: string;
}

export interface RunningSync {
  readonly isRunning: boolean;
  /** Whether the work only fetches, in the background: a logout need not wait for it. */
  readonly mayBeCutOff?: boolean;
  /** The network or the session has gone, or the app goes to the background. */
  abort(): void;
  /** Asks the person, when a logout would lose what they have not sent. */
  mayLogOut?(): Promise<boolean>;
}

let account: SignedInUser | undefined;
let records: { user: RecordOf<'Core.User'>; member: RecordOf<'Core.Member'> } | undefined;

/** Who is signed in, and where. Only for what is shown: what they may do, the server decides. */
export const session = {
  /** Without an id while nobody is signed in. A login and a logout put new records here. */
  get user() {
    return currentRecords().user;
  },
  get member() {
    return currentRecords().member;
  },
  get groups() {
    return account?._groups ?? [];
  },
  /** The site's subdomain, or its whole host. */
  site: '',
  /** The host that the app speaks to; empty for the one that served the page. */
  domain: '',
  demo: false,
  /** Whoever synchronises the device puts itself here: a logout must not pull the tables from under it. */
  sync: undefined as RunningSync | undefined,
};

export const isSignedIn = () => !!castId(account?.id);

export function setUser(user?: SignedInUser) {
  account = user;
  records = undefined;
}

/** Finds out who is signed in: from the device in the app, from the page on the web. */
export function restoreUser() {
  setUser(config.isApp ? storedUser() : hostedUser());
  session.site = config.site;
  session.demo = config.isApp && stored('demo') === '1';
  resetDomain();
  const site = config.isApp && account && stored('site');
  if (site) useSite(site);
}

/** Keeps who has signed in, and where: all that follows speaks to that site, and so does the next start. */
export function rememberLogin() {
  if (!account) return;
  const site = account.subdomain || session.site;
  if (site) useSite(site);
  store('site', site);
  store('user', JSON.stringify(account));
}

function useSite(site: string) {
  session.site = site;
  if (site.includes('.')) useHost(site);
  else session.domain = site + config.server_tld;
}

/** Turns to a whole host that somebody has typed, for good. Its other sites are its neighbours, under the same suffix. */
export function useHost(host: string) {
  session.domain = host;
  config.server_tld = host.slice(host.indexOf('.'));
}

export function resetDomain() {
  session.domain = config.parent_subdomain + config.server_tld;
}

/** Asks for the present member: the stored one is as old as the login. */
export async function refreshMember() {
  const { user, member } = session;
  const present = await recordOf('Core.Member').fetch({ where: { user_id: user.id }, expand: ['image'] }, { suppressSpinner: true });
  if (!account || member !== session.member || !present.id) return;
  account._member = { ...account._member, ...withoutSecrets(present.attributes), id: present.id };
  member.set(present.attributes, { fromServer: true });
  if (config.isApp) rememberLogin();
}

function currentRecords() {
  // A record takes over the rows that it is given, and the account has to stay plain enough to be stored.
  const rowOf = (values: Row = { id: 0 }) => structuredClone(values);
  return (records ??= {
    user: recordOf('Core.User').set(rowOf(account), { fromServer: true }),
    member: recordOf('Core.Member').set(rowOf(account?._member), { fromServer: true }),
  });
}

/** Whom the page names. It may say the member and the names of the groups under these words, or as a login answers them. */
function hostedUser(): SignedInUser | undefined {
  const { user } = config;
  if (!user) return;
  const { member, groups } = user as { member?: SignedInUser['_member']; groups?: object };
  return { _member: member, _groups: Object.values(groups ?? {}).map(name => ({ id: 0, name })), ...user };
}

/** Who is stored on the device. What cannot be read is nobody: the login that follows writes it anew. */
export function storedUser(): SignedInUser | undefined {
  try {
    return JSON.parse(stored('user') ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}
