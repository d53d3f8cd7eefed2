/** An entry of the phone app's menu or of its tab bar. */
export interface AppMenuItem {
  name: string;
  /** An address, "logout", or a function that answers one; false leads nowhere. */
  route?: string | ((item: AppMenuItem) => string | false);
  /** Lower comes first; 1 when not given. */
  sortOrder?: number;
  feature?: string;
  /** The address of a picture, or a drawing imported as text. */
  icon?: string;
  className?: string;
  /** Tabs: the event that is raised when there is no route, else the function that is called. */
  trigger?: string;
  callback?(item: AppMenuItem): void;
  /** Tabs: the whole content, in place of icon and name. */
  html?: string;
  show_name?: boolean;
}

/** Another app on the phone: how to open it, and where to get it. */
interface OutsideApp {
  address: string;
  store: string;
}

/** What the hosting page says before anything starts, as JSON in its script element "veskaConfig" or as `window.veskaSettings`. */
export interface Config {
  /** The phone app, as opposed to a page of the web portal. */
  isApp: boolean;
  /** An administration page: records are served from their administration addresses. */
  isBackend: boolean;
  /** An administrator's page: single records are served from those addresses even without `isBackend`. */
  isAdmin: boolean;
  /** The features that run only when they are asked for, as ["Examples"]. */
  optionalFeatures?: string[];
  /**
   * On the portal: the path below which the routes of the page's tiles stand, as "/events/". Without it they follow a "#", but for
   * the administrations at ".../index" and the features' own sections, which know theirs.
   */
  historyRoot?: string;
  /** Names the device's databases and titles the support dialog. */
  appName: string;
  /** The title bar's text while no screen has one of its own. */
  title: string;
  version: string;
  build: string;
  brandName: 'PELBROOK' | 'FENMARCH' | 'QUILLON';
  logoImage: string;
  supportEmail: string;
  logLevel: 'trace' | 'debug' | 'info' | 'warn' | 'error' | 'off';

  /** The one server of an app that it does not hand out itself, as "https://example.org". With it, a site's name makes no host. */
  serverUrl: string;
  /** Several sites share the app, so the login asks for the site. */
  isSaas: boolean;
  /** Follows a site's subdomain to make its host; begins with a dot. */
  server_tld: string;
  /** The subdomain while no site is chosen. */
  parent_subdomain: string;
  /** The site of an app that serves only one. */
  site: string;
  /** On the web: who is signed in, as a login answers it. */
  user?: { id: number; [field: string]: unknown };
  xhrHeaders: { [name: string]: string };
  /** Transfers of more bytes than this show their progress. */
  showXhrDownloadProgress?: number;
  showXhrUploadProgress?: number;
  authProviders: ('Google' | 'Facebook' | 'Linkedin')[];
  twoFaProviders: ('GoogleAuthenticator' | 'TwilioSmsVerify')[];
  site_2fa_setting: 'enabled' | 'optional' | 'disabled';
  /** A provider without a key has no button. With the key "stand-in" the development server plays it. */
  googleClientId: string;
  facebookAppId: string;
  linkedinClientId: string;
  googleScript: string;
  facebookScript: string;
  linkedinScript: string;
  /** The account that the try-it-now login uses on a demo site. */
  demoEmail: string;
  demoPassword: string;
  /** Goes with a request for a new password, whose record must have one. Nobody can log in with it. */
  resetPlaceholder: string;
  /** Runs after a login, which goes on once it has called `proceed`. */
  afterLoginHandler?(login: object, proceed: () => void): void;
  termsUrl: string;
  /** Where the outside housing system gives a resident their PIN. */
  starrezPinUrl?: string;
  /** Register for push notifications at the start. */
  registerSns: boolean;
  /** Where a browser listens for the notifications that a phone would be sent. */
  pushStandIn?: string;
  googleMapsApiKey: string;
  /** The card drop-in. Its key is the client token, which the server hands out for each purchase. */
  braintreeScript: string;
  maxImageWidth: number;
  maxImageHeight: number;
  /** What file fields take, in place of the usual list: `{ pdf: 'application_pdf' }`. */
  acceptedFileTypes?: { [extension: string]: string };
  /** The files that are shown as pictures, in the same form. */
  acceptedImageTypes?: { [extension: string]: string };

  /** The home page of the residents' community site, and the portal to which that site sends whoever is not signed in there. */
  communityUrl: string;
  communityPortalUrl: string;
  welfareApp: { android: OutsideApp; ios: OutsideApp };
  /** The waiver that a resident agrees to when booking an event. */
  waiverUrl: string;
  /** What "SOS" calls. Without a number there is no such button. */
  emergencyNumber: string;
  /** Properties that the firm does not run: a visitor finds their events, but no link to them. */
  excludedPropertyNames: string[];

  /** Shown after a login, and for an address that is empty or that no tile knows. */
  defaultTile: string | (() => string);
  loginTile: string;
  /** On the portal: where the product's login leads. Without it, to "/user". */
  loginRedirect?: string;
  /** Addresses that open without a login. A pattern matches anywhere in the address unless it begins with "^". */
  allowedTiles: (string | RegExp)[];
  /** A tap on the menu entry of the running tile starts it anew. */
  allowTileRestart: boolean;
  menu: AppMenuItem[];
  menuDashboard: boolean;
  menuHeading: string;
  menuSide: 'left' | 'right' | 'custom' | 'none';
  menuPushesContent: boolean;
  customButtonRoute: string;
  tabs?: AppMenuItem[];
  /** The tab bar is there without any `tabs`, and a feature shows a view of its own in its element, "veska-tab-bar". */
  customTabs: boolean;
  contentHasPadding: boolean;
  /** The markup of each slide of the tour at the first start. */
  productTourSlides: string[];
  /** The first day of the week in date pickers: 0 is Sunday, 1 Monday. */
  weekStart: number;

  /** The app keeps a copy of the offline records on the device. */
  isSync: boolean;
  syncAfterLogin: boolean;
  syncDisabled: boolean;
  /** A sync shows no spinner and leaves the page as it is. */
  syncInBackground: boolean;
  syncProgressPosition: 'top' | 'aboveTitle' | 'belowTitle' | 'bottom' | 'aboveTabs' | 'belowTabs' | 'none';
}

export const config: Config = {
  isApp: false,
  isBackend: false,
  isAdmin: false,
  appName: 'Corvanta',
  title: 'Corvanta',
  version: '1.0.0',
  build: '1',
  brandName: 'PELBROOK',
  logoImage: '',
  supportEmail: 'support@example.com',
  logLevel: 'trace',

  serverUrl: '',
  isSaas: false,
  server_tld: '',
  parent_subdomain: '',
  site: '',
  xhrHeaders: {},
  // Without a value, but named: each key is there on `VESKA` too, for a page to set.
  showXhrDownloadProgress: undefined,
  showXhrUploadProgress: undefined,
  loginRedirect: undefined,
  authProviders: [],
  twoFaProviders: [],
  site_2fa_setting: 'disabled',
  googleClientId: '',
  facebookAppId: '',
  linkedinClientId: '',
  googleScript: 'https://apis.google.com/js/platform.js',
  facebookScript: 'https://connect.facebook.net/en_US/sdk.js',
  linkedinScript: 'https://platform.linkedin.com/in.js?async=true',
  demoEmail: '',
  demoPassword: '',
  resetPlaceholder: 'reset',
  termsUrl: '',
  registerSns: false,
  googleMapsApiKey: '',
  braintreeScript: 'https://js.braintreegateway.com/web/dropin/1.44.1/js/dropin.min.js',
  maxImageWidth: 1920,
  maxImageHeight: 1080,

  communityUrl: 'https://community.example.org/',
  communityPortalUrl: 'https://portal.example.org/',
  welfareApp: {
    android: { address: 'welfare://', store: 'market://details?id=org.example.welfare' },
    ios: { address: 'welfare://', store: 'https://apps.example.org/welfare' },
  },
  waiverUrl: 'https://www.example.org/appwaiver',
  emergencyNumber: '',
  excludedPropertyNames: [],

  defaultTile: 'core_app_page_tile',
  loginTile: 'core_login_tile',
  allowedTiles: ['^core_login_tile', '^core_registration_tile'],
  allowTileRestart: false,
  menu: [],
  menuDashboard: true,
  menuHeading: 'Menu',
  menuSide: 'right',
  menuPushesContent: true,
  customButtonRoute: '',
  customTabs: false,
  contentHasPadding: true,
  productTourSlides: [],
  weekStart: 0,

  isSync: false,
  syncAfterLogin: false,
  syncDisabled: false,
  syncInBackground: false,
  syncProgressPosition: 'top',
};

export const configure = (given: Partial<Config>) => Object.assign(config, given);

export const defaultTile = () => (typeof config.defaultTile === 'function' ? config.defaultTile() : config.defaultTile);

/** What the site's server says about itself; asked for at the start, after each login and before a registration. */
export interface SiteSettings {
  /** Ends in "/". */
  site_url?: string;
  site_privacy_policy?: string;
  /** 1 when registration is offered. */
  register_enable?: number | string;
  /** After registering: 0 signed in at once, 2 an administrator approves, 3 the person confirms by e-mail. */
  register_status?: number | string;
  [name: string]: unknown;
}

export interface AppSettings {
  /** The largest upload, in bytes. */
  maxUpload: number;
  social?: { [provider: string]: unknown };
}

export const settings: SiteSettings = {};
export const appSettings: AppSettings = { maxUpload: 10_000_000 };
