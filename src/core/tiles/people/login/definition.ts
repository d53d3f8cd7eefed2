import { many, richText, text, tile } from '../../../../lib/entity';

/** The login screens, and where each group lands after them on the web. */
export const LoginTile = tile({
  fields: {
    login_label: text({ required: true, initial: 'Email' }),
    password_label: text({ initial: 'Password' }),
    text_before: richText(),
    text_after: richText(),
    redirects: many('Core.Redirect', { owned: true, filter: 'redirect', control: 'InlineTable' }),
  },
  load: () => import('./screens'),
  admin: { filters: ['redirects'], extension: () => import('./administration') },
});
