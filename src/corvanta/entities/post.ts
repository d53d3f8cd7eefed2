import { choice, datetime, entity, flag, image, longText, many, one, text } from '../../lib/entity';
import { creators } from '../shared-fields';
import { featureImageProblem, postTypes } from '../values';

/** An advertisement, notice or alert, for properties or for chosen residents. */
export const Post = entity({
  display: 'title',
  fields: {
    title: text({ required: true, length: [1, 400] }),
    type: choice(postTypes, { initial: 'notice', required: true }),
    details: longText(),
    link_title: text(),
    hyperlink: text({ pattern: 'link' }),
    coupon_code: text(),
    show_title: flag({ initial: 1 }),
    is_published: flag({ initial: 0 }),
    is_scheduled: flag({ initial: 0 }),
    is_library: flag({ initial: 0 }),
    push_to_mobile_os: flag({ initial: 0, label: 'Push notification' }),
    push_to_mobile_app: flag({ initial: 0, label: 'Notice in the app' }),
    schedule_date: datetime({ dayFirst: true }),
    end_date: datetime({ dayFirst: true }),
    feature_image: image({
      label: 'Feature Image',
      controlOptions: { required: true },
      rules: [(_, { values }) => featureImageProblem(values)],
    }),
    delete_image: flag({ transient: true, control: false }),
    portfolios: many('Corvanta.Portfolio'),
    students: many('Corvanta.Student'),
    propertys: many('Corvanta.Property'),
    ...creators,
    event_id: one('Corvanta.Event'),
  },
  access: { read: ['propertyStaff', 'author', 'library', 'audience'], write: { author: 'all' } },
  admin: {
    filters: [
      'title',
      'is_published',
      'is_library',
      'is_scheduled',
      'schedule_date',
      'end_date',
      'portfolios',
      'students',
      'propertys',
      'property_manager_id',
      'corporate_manager_id',
      'pelbrook_staff_id',
      'team_member_id',
      'event_id',
    ],
    columns: ['title', 'type', 'propertys', 'is_published'],
    toldApartBy: ['propertys', 'created'],
    legends: { is_published: 'Publishing', portfolios: 'Audience', property_manager_id: 'Origin' },
  },
});
