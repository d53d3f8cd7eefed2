/*
 * Describes a property as one record: address and branding, curfew and map limits, StarRez link,
 * welfare cycle, and ties to residents, staff and events. Access is given by lists of field names
 * that share no common base. Outsiders are listed for the address but not the curfew, while
 * `ownProperty` is listed for the curfew but not the address, so a new field reaches neither until
 * it is named there. Corporate writes everything, property staff just the listed branding, StarRez
 * and welfare settings. A renamed field must be renamed in these lists and in the legends too.
 */
import { choice, datetime, entity, flag, image, json, many, number, one, text, time } from '../../lib/entity';
import { colourCollection, weekDaysEnum, type PropertyStats } from '../values';

/**
 * Turns the colour collection into the value and option pairs that `choice` takes for `colour`: an
 * item `{ id: 3, name: 'Teal' }` would become `{ value: 3, option: 'Teal' }`. The id is the value,
 * so a name can be reworded freely, but after a changed id a property that holds the old one
 * matches no item here. Order and duplicates carry over as they are. The list is built once, when
 * the module loads, so an item added to the collection later does not appear in it. Other choices
 * below, such as `opt_out_in`, pass plain values instead, which serve without a separate wording.
 */
const colours = colourCollection.map(({ id, name }) => ({ value: id, option: name }));

/** One house that residents live in. Its region is its portfolio's. */
export const Property = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255] }),
    portfolio_id: one('Corvanta.Portfolio', { keeps: 'properties belong to it' }),
    url: text({ label: 'Web page', pattern: 'url' }),
    address: text(),
    suburb: text(),
    state: text(),
    postcode: text(),
    number_of_beds: number({ pattern: 'digits', min: 0 }),
    archived: flag({ initial: 0 }),

    colour: choice(colours),
    show_community_button: flag({ initial: 0 }),
    logo: image(),

    curfew_start: time(),
    curfew_end: time(),
    location_tracking: flag({ initial: 0 }),
    allow_optout: flag({ initial: 0, label: 'Allow opting out' }),
    opt_out_in: choice(['opt-out', 'opt-in'], { label: 'Opt-out rule' }),
    property_location: text(),
    boundary_interior_margin: number({ min: 0 }),
    boundary_exterior_margin: number({ min: 0 }),
    // Against their names, the first two are the map's north-east corner and the others its south-west one.
    bottom_lat: number({ between: [-90, 90] }),
    left_long: number({ between: [-180, 180] }),
    top_lat: number({ between: [-90, 90] }),
    right_long: number({ between: [-180, 180] }),

    sync_with_starrez: flag({ initial: 0, label: 'Sync with StarRez' }),
    starrez_domain: text({ label: 'Starrez Site' }),
    category: number({ label: 'Category Id', pattern: 'digits' }),
    last_sync_time: datetime(),
    show_starrez_section: flag({ initial: 0, label: 'Show the Portal tab' }),

    cyclical_welfare_check_enabled: flag({ initial: 0 }),
    cyclical_welfare_notify_poor: flag({ initial: 0, label: "Notify on 'Poor' responses?" }),
    cyclical_welfare_check_frequency: choice([1, 2, 3, 4], { label: 'Cycle Frequency (Weekly)' }),
    cyclical_welfare_check_day: choice(weekDaysEnum, { label: 'Cycle Start Day' }),
    cyclical_welfare_report_email: text({ pattern: 'email' }),
    cyclical_welfare_check_last_run: datetime(),

    residences: many('Corvanta.Student', { label: 'Resident' }),
    has_propertys: many('Corvanta.Role', { label: 'Role' }),
    team_members: many('Corvanta.TeamMember'),
    events: many('Corvanta.Event'),
    links: many('Corvanta.Link'),
    posts: many('Corvanta.Post'),
    sub_regions: many('Corvanta.SubRegion'),
    university_contact_detailss: many('Corvanta.UniversityContactDetails'),
    alert_settingss: many('Corvanta.AlertSettings'),
    alert_configs: many('Corvanta.AlertConfig'),
    staffs: many('Corvanta.PelbrookStaff', { label: 'Staff' }),
    universitys: many('Corvanta.University'),
    _property_stats: json<PropertyStats>({ computed: true, expand: 'property_stats' }),
  },
  access: {
    read: [
      'propertyStaff',
      {
        host: ['name'],
        outsider: ['name', 'portfolio_id', 'logo', 'colour', 'url', 'address', 'suburb', 'state', 'postcode'],
        ownProperty: [
          'name',
          'portfolio_id',
          'logo',
          'colour',
          'links',
          'curfew_start',
          'curfew_end',
          'location_tracking',
          'allow_optout',
          'opt_out_in',
          'show_starrez_section',
          'show_community_button',
        ],
      },
    ],
    write: {
      corporate: 'all',
      propertyStaff: [
        'logo',
        'colour',
        'show_community_button',
        'sync_with_starrez',
        'starrez_domain',
        'category',
        'last_sync_time',
        'show_starrez_section',
        'cyclical_welfare_check_enabled',
        'cyclical_welfare_check_frequency',
        'cyclical_welfare_check_day',
        'cyclical_welfare_report_email',
        'cyclical_welfare_notify_poor',
      ],
    },
  },
  admin: {
    legends: {
      colour: 'Branding',
      curfew_start: 'Curfew and location',
      sync_with_starrez: 'StarRez',
      cyclical_welfare_check_enabled: 'Cyclical welfare check',
      team_members: 'People, events and posts',
    },
  },
});
