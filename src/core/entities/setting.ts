import { choice, entity, flag, image, number, one, secret, text } from '../../lib/entity';

/** The site's configuration. */
export const Setting = entity({
  display: 'site_name',
  fields: {
    site_name: text(),
    site_url: text({ label: 'Site URL' }),
    site_subdomain: text(),
    site_id: number({ label: 'Site id' }),
    site_email: text(),
    support_email: text(),
    site_language: text(),
    locales: text(),
    i18n: flag({ initial: 0, label: 'Translated' }),
    site_fonts: text(),
    page_title: text(),
    page_description: text(),
    pagination_list_length: number(),
    layout_id: one('Core.Layout'),
    group_id: one('Core.Group'),
    site_country: one('Core.Country'),

    register_enable: flag({ initial: 0, label: 'Offer registration' }),
    registration_status: choice([
      { value: 0, option: 'Signed in at once' },
      { value: 2, option: 'An administrator approves' },
      { value: 3, option: 'Confirmed by email' },
    ], { label: 'After registering' }),
    site_privacy_policy: number({ label: 'Privacy policy page id' }),

    company: text(),
    abn: text({ label: 'ABN' }),
    acn: text({ label: 'ACN' }),
    phone: text(),
    email: text(),
    address: text(),
    address_2: text(),
    suburb: text(),
    postcode: text(),
    state: text(),
    country: one('Core.Country'),
    site_favicon: image(),
    site_logo: image(),

    email_protocol: text(),
    email_host: text(),
    email_port: number(),
    email_username: text(),
    email_password: secret(),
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
    form: [
      {
        legend: 'Site',
        fields: [
          'site_name', 'site_url', 'site_subdomain', 'site_id', 'site_email', 'support_email', 'site_country', 'site_language',
          'locales', 'i18n',
        ],
      },
      {
        legend: 'Pages',
        fields: ['page_title', 'page_description', 'layout_id', 'site_fonts', 'pagination_list_length', 'site_logo', 'site_favicon'],
      },
      { legend: 'Registration', fields: ['register_enable', 'registration_status', 'group_id', 'site_privacy_policy'] },
      {
        legend: 'Company',
        fields: ['company', 'abn', 'acn', 'phone', 'email', 'address', 'address_2', 'suburb', 'postcode', 'state', 'country'],
      },
      {
        legend: 'Mail server',
        fields: ['email_protocol', 'email_host', 'email_port', 'email_username', 'email_password', 'email_tls'],
      },
      { legend: 'Services', fields: ['google_analytics_id', 'bing_verification_id', 'topic_arn'] },
      {
        legend: 'System',
        fields: ['version', 'status', 'is_parent', 'update', 'admin_frontend', 'admin_backend', 'admin_backend_menu'],
      },
    ],
    editCancel: false,
  },
});
