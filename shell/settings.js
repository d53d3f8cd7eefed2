// The settings of the packed app. The build puts this file beside its page; the type `Config` in src/lib/config.ts has all the names.
window.veskaSettings = {
  // The development server. Name your own here, or leave this out and give `parent_subdomain` and `server_tld`.
  serverUrl: 'http://localhost:3000',

  // What messages call the app: its name on the phone, as in capacitor.config.json.
  appName: 'Corvanta',
  // What "SOS" calls. Without a number the app has no such button.
  emergencyNumber: '',
  // Where residents write for help with the app.
  supportEmail: 'support@example.com',
  // Where "My Community" leads, and the portal that signs people in there. A property's settings say whether its residents have the button.
  communityUrl: 'https://community.example.org/',
  communityPortalUrl: 'https://portal.example.org/',
  // What "Welfare App" opens, or where that app is to be had. The residents of each property with location tracking have the button.
  welfareApp: {
    android: { address: 'welfare://', store: 'market://details?id=org.example.welfare' },
    ios: { address: 'welfare://', store: 'https://apps.example.org/welfare' },
  },

  // The site's pages, by their slugs. They open also without a connection.
  menu: [
    { name: 'House rules', route: 'core_app_page_tile/house-rules', sortOrder: 5 },
    { name: 'Contact', route: 'core_app_page_tile/contact', sortOrder: 5 },
  ],
  productTourSlides: [],

  isSync: true,
  syncAfterLogin: true,
  syncInBackground: true,
  registerSns: true,
  twoFaProviders: ['GoogleAuthenticator', 'TwilioSmsVerify'],
  site_2fa_setting: 'optional',
  termsUrl: '/terms',
  waiverUrl: '/appwaiver',
  logLevel: 'info',
};
