import { entity, number, text } from '../../../lib/entity';

/** One campaign on social media, for administrators. */
export const SocialCampaign = entity({
  display: 'name',
  fields: {
    url: text({ label: 'URL' }),
    media_id: number({ pattern: 'digits', label: 'Media Id' }),
    short_url: text({ label: 'Short URL' }),
    name: text(),
    description: text(),
  },
  admin: { columns: ['name', 'url', 'short_url'] },
});
