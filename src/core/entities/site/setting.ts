import { choice, entity, flag, image, number, one, text } from '../../../lib/entity';

/**
 * One object of options is handed to six fields: both countries, the layout, the group, the logo
 * and the favicon. A new wording reaches all six, and so would any option added here. The same six
 * stand in formExpand.
 */
const named = { keeps: "the site's settings name it" };

/** The site's configuration. */
export const Setting = entity({
  display: 'site_name',
  lastStays: true,
  fields: {
    site_name: text(),
    site_url: text({
      label: 'Site URL',
      pattern: /^https?:\/\/\S+$/i, // A site may stand in a network without dots.
      message: 'Site URL must be a web address',
      controlOptions: { fieldType: 'url' },
    }),
    site_subdomain: text(),
    site_id: number({ label: 'Site id' }),
    site_email: text({ pattern: 'email' }),
    support_email: text({ pattern: 'email' }),
    site_country: one('Core.Country', named),
    site_language: text(),
    locales: text(),
    site_fonts: text(),
    i18n: flag({ initial: 0, label: 'Translated' }),

    page_title: text(),
    page_description: text(),
    layout_id: one('Core.Layout', named),
    pagination_list_length: number(),
    site_logo: image(named),
    site_favicon: image(named),

    register_enable: flag({ initial: 0, label: 'Offer registration' }),
    registration_status: choice(
      [
        { value: 0, option: 'Signed in at once' },
        { value: 2, option: 'An administrator approves' },
        { value: 3, option: 'Confirmed by email' },
      ],
      { label: 'After registering', controlOptions: { empty: 'Select what happens' } },
    ),
    group_id: one('Core.Group', named),
    site_privacy_policy: number({ label: 'Privacy policy page id' }),

    company: text(),
    abn: text({ label: 'ABN' }),
    acn: text({ label: 'ACN' }),
    phone: text({ controlOptions: { fieldType: 'tel' } }),
    email: text({ pattern: 'email' }),
    address: text(),
    address_2: text(),
    suburb: text(),
    postcode: text(),
    state: text(),
    country: one('Core.Country', named),

    email_protocol: text(),
    email_host: text(),
    email_port: number(),
    email_username: text(),
    email_password: text({ secret: 'here' }),
    email_tls: flag({ initial: 0, label: 'Email over TLS' }),

    google_analytics_id: text({ label: 'Google Analytics id' }),
    bing_verification_id: text({ label: 'Bing verification id' }),
    topic_arn: text({ label: 'Push topic' }),

    version: text(),
    status: number(),
    is_parent: flag({ initial: 0 }),
    update: flag({ initial: 0 }),
    admin_frontend: flag({ initial: 0 }),
    admin_backend: flag({ initial: 0 }),
    admin_backend_menu: text(),
  },
  local: {},
  admin: {
    columns: ['site_name', 'site_url', 'site_email'],
    filters: ['layout_id', 'group_id'],
    legends: {
      site_name: 'Site',
      page_title: 'Pages',
      register_enable: 'Registration',
      company: 'Company',
      email_protocol: 'Mail server',
      google_analytics_id: 'Services',
      version: 'System',
    },
    formExpand: ['layout_id', 'group_id', 'site_country', 'country', 'site_favicon', 'site_logo'],
    editCancel: false,
  },
});
