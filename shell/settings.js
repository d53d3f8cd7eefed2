// The settings of the packed app. The build puts this file beside its page; the type `Config` in src/lib/config.ts has all the names.
window.veskaSettings = {
  // The development server. Name your own here, or leave this out and give `parent_subdomain` and `server_tld`.
  serverUrl: 'http://localhost:3000',

  // What "SOS" calls. Without a number the app has no such button.
  emergencyNumber: '',
  // Where residents write for help with the app.
  supportEmail: 'support@example.com',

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
