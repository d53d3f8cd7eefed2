/*
 * Fills the database with four portfolios and the houses and universities that belong to them.
 * Each portfolio gets its region first, then its houses, then its universities, because the later
 * records refer to the ids of the earlier ones. A house is written together with its links, alert
 * settings and, where it has a curfew, the outlines of its wings. What the other seeders need is
 * pushed to world.houses in the order of the table below; they look houses up by index there, so
 * this one has to run before them.
 */
import { AlertMessagesEnum } from '../../../src/corvanta/values';
import type { Row } from '../../database';
import { at, lastMonday, minutesAgo } from './clock';
import { inAddress, someFirstName, someLastName, somePhone } from './names';
import { degrees, type House, type World } from './world';

/**
 * A tuple rather than an object keeps the table below to one line per house. The order counts:
 * street and colour are both strings, so the compiler would not notice if they were swapped.
 */
type Plan = [name: string, street: string, colour: string, logo: string, beds: number];

interface Town {
  name: string;
  region: string;
  state: string;
  postcode: number;
  /**
   * Latitude, then longitude. The first house stands exactly here and the next ones are shifted
   * from it.
   */
  centre: [number, number];
}

const portfolios: (Town & { universities: string[]; houses: Plan[] })[] = [
  {
    name: 'Harbour',
    region: 'Tallow Bay',
    state: 'NSW',
    postcode: 2481,
    centre: [-33.88, 151.19],
    universities: ['Ferngate University', 'Harrow Bay Institute', 'Kestrel College', 'Tallow Bay Marine Academy'],
    houses: [
      ['Wattle House', '4 Lantern Street', '#55077d', 'wattle', 340],
      ['Banksia Court', '12 Pier Road', '#e64626', 'cactus', 300],
      ['Saltbush Terrace', '88 Dune Parade', '#029ddd', 'clover', 230],
    ],
  },
  {
    name: 'Inner North',
    region: 'Kingsmere',
    state: 'VIC',
    postcode: 3053,
    centre: [-37.8, 144.96],
    universities: ['Millrace School of Design', 'Northlight Conservatory', 'St Ambrose College'],
    houses: [
      ['Grevillea Lane', '21 Foundry Lane', '#0f4beb', 'flower', 380],
      ['Ironbark Tower', '300 Albion Street', '#6c6c6c', 'tree', 160],
      ['Kurrajong Rise', '7 Observatory Hill', '#094183', 'leaf', 250],
      ['Boronia Mews', '15 Coach Mews', '#fdcc00', 'flower-dark', 140],
    ],
  },
  {
    name: 'Riverside',
    region: 'Redgum Valley',
    state: 'QLD',
    postcode: 4101,
    centre: [-27.48, 153.01],
    universities: ['Redgum Valley University'],
    houses: [
      ['Paperbark Place', '52 Ferry Street', '#e31837', 'plant-2', 210],
      ['Lilly Pilly Lodge', '9 Orchard Walk', '#55077d', 'cherry', 120],
    ],
  },
  {
    name: 'South Shore',
    region: 'Port Alder',
    state: 'SA',
    postcode: 5015,
    centre: [-34.92, 138.6],
    universities: ['Port Alder Polytechnic'],
    houses: [
      ['Bluegum Yard', '140 Wharf Road', '#213368', 'trees', 360],
      ['Myrtle Row', '33 Signal Street', '#029ddd', 'seedling', 190],
      ['Mulga Point', '2 Lighthouse Drive', '#e64626', 'sun', 100],
    ],
  },
];

/**
 * The keys are the categories under which seedLinks stores the names. A name that also stands in
 * pagesOfSite leads to a page of the site, so the two spellings must match exactly.
 */
const links = {
  'Around the house': ['House rules', 'Report a repair', 'Laundry', 'Parcels'],
  'Getting around': ['Night bus', 'Bike shed'],
  '': ['Somebody to talk to', 'Study rooms'],
};

/** The links to which the public site has the answer. The others lead to pages that an operator would have elsewhere. */
const pagesOfSite: { [link: string]: string } = {
  'House rules': '/house-rules',
  'Report a repair': '/contact',
  'Somebody to talk to': '/contact',
  'Study rooms': '/rooms',
};

/** Only the name of an outside site: there is none behind it. */
const starrezSite = 'pelbrook-south';

export function seedPlaces(world: World) {
  const { seed, chance } = world;
  // The subdomain is the same constant that synced houses store as starrez_domain. The token is a
  // new random UUID on every run and does not come from chance.
  seed.insert('Corvanta.StarrezDatabase', { subdomain: starrezSite, token: crypto.randomUUID() });

  for (const { name, region, state, postcode, centre, houses, universities } of portfolios) {
    const region_id = seed.insert('Corvanta.Region', { name: region });
    const portfolio = seed.insert('Corvanta.Portfolio', { name, region_id });
    // Each further house moves 0.004 degrees north and 0.006 degrees east, so that they do not lie
    // on one spot. Saltbush Terrace, index 2 in Harbour, lands at -33.872, 151.202.
    const built = houses.map((plan, index) => {
      const position = { latitude: centre[0] + index * 0.004, longitude: centre[1] + index * 0.006 };
      return seedHouse(world, plan, position, { portfolio_id: portfolio, suburb: region, state, postcode: String(postcode) });
    });
    const propertys = built.map(({ id }) => id);
    const ids = universities.map((university, index) => {
      // The host name keeps just the part of the university's address form before the first
      // hyphen. Two universities that share that part would share a mailbox too.
      const email = `accommodation@${inAddress(university).split('-')[0]}.example.org`;
      const contact_name = `${someFirstName(chance)} ${someLastName(chance)}`;
      seed.insert('Corvanta.UniversityContactDetails', { university_contact: email.replace('accommodation', 'wellbeing'), propertys });
      // Goes round the three preferences by position: the four universities of Harbour get weekly,
      // breaches, daily and weekly again.
      const email_preference = ['weekly', 'breaches', 'daily'][index % 3];
      return seed.insert('Corvanta.University', { name: university, email, contact_name, email_preference, region_id, propertys });
    });
    // The universities could not be known when the houses were built, since they are inserted with
    // the houses' ids. They are added here, and every house of a portfolio gets all of them.
    world.houses.push(...built.map(house => ({ ...house, universities: ids, town: region })));
  }
}

/**
 * Inserts the property and returns the object through which the other seeders know the house. The
 * place columns come from the caller and are spread first.
 */
function seedHouse(world: World, [name, address, colour, logo, beds]: Plan, position: House['position'], place: Row) {
  // Both switches follow from the plan. Ironbark Tower with 160 beds has a curfew, Boronia Mews
  // with 140 has none; houses in SA are synced. Where a switch is false, spreading it below adds
  // no columns.
  const [hasCurfew, isSyncedWithStarrez] = [beds > 150, place.state === 'SA'];
  const { latitude, longitude } = position;
  const id = world.seed.insert('Corvanta.Property', {
    ...place,
    name,
    address,
    colour,
    logo: world.picture(logo),
    url: `https://example.org/live/${inAddress(name)}`,
    number_of_beds: beds,
    show_community_button: 1,
    show_starrez_section: 1,
    cyclical_welfare_check_enabled: 1,
    cyclical_welfare_check_frequency: 1,
    cyclical_welfare_check_day: 'monday',
    cyclical_welfare_report_email: `${inAddress(name)}@example.com`,
    cyclical_welfare_notify_poor: 1,
    cyclical_welfare_check_last_run: at(lastMonday(), '10:00'),
    ...(hasCurfew && {
      curfew_start: '22:00',
      curfew_end: '06:00',
      location_tracking: 1,
      allow_optout: 1,
      opt_out_in: 'opt-out',
      boundary_interior_margin: 10,
      boundary_exterior_margin: 25,
      property_location: `${address}, ${place.suburb}`,
      bottom_lat: degrees(latitude + 0.0012),
      left_long: degrees(longitude + 0.002),
      top_lat: degrees(latitude - 0.0012),
      right_long: degrees(longitude - 0.002),
    }),
    ...(isSyncedWithStarrez && { sync_with_starrez: 1, starrez_domain: starrezSite, category: beds, last_sync_time: minutesAgo(40) }),
  });
  // The host stays 0 until seedStaff assigns one, and residents stays empty until moveIn adds the
  // active ones.
  const house = { id, name, portfolio: place.portfolio_id, beds, hasCurfew, isSyncedWithStarrez, position, host: 0, residents: [] };
  seedLinks(world, house);
  seedAlerts(world, house);
  if (hasCurfew) seedOutlines(world, house, colour);
  return house;
}

function seedLinks({ seed }: World, { id, name }: Pick<House, 'id' | 'name'>) {
  for (const [category, names] of Object.entries(links)) {
    for (const link_name of names) {
      // 'House rules' becomes the path /house-rules, while 'Laundry' is not in pagesOfSite and
      // gets an example.org address made from the house and the link.
      const link_url = pagesOfSite[link_name] ?? `https://example.org/live/${inAddress(name)}/${inAddress(link_name)}`;
      // An empty category is stored as null.
      seed.insert('Corvanta.Link', { property_id: id, link_name, link_url, link_category: category || null });
    }
  }
}

function seedAlerts({ seed, chance }: World, { id, name }: Pick<House, 'id' | 'name'>) {
  // Drawn once per house, so that late arrivals and curfew breaches ring the same desk and a
  // welfare alert lists both numbers.
  const [desk, onCall] = [somePhone(chance), somePhone(chance)];
  seed.insert('Corvanta.AlertConfig', {
    property_id: id,
    resident_late_phone: desk,
    curfew_breach_phone: desk,
    isolation_breach_phone: onCall,
    welfare_alert_phone: `${desk}, ${onCall}`,
  });
  // The shared messages are spread first, so the texts below win wherever a key occurs in both.
  seed.insert('Corvanta.AlertSettings', {
    ...AlertMessagesEnum,
    property_id: id,
    cyclical_welfare_check_content: `It takes one tap. The team at ${name} reads every answer.`,
    cyclical_welfare_good_response: 'Good to hear! Have a great week.',
    cyclical_welfare_neutral_response: 'Thank you. If the week gets heavy, the front desk is always there.',
    cyclical_welfare_poor_response_body: 'We are sorry to hear that. Somebody from the team will check in with you today.',
    cyclical_welfare_poor_confirm_text: 'Talk to somebody now',
    cyclical_welfare_poor_confirm_link: pagesOfSite['Somebody to talk to'],
  });
}

/**
 * Draws two rectangles, one on either side of the house's latitude. Their centres are 0.0004
 * degrees away and they reach 0.0003 up and down, so the north wing covers +0.0001 to +0.0007 and
 * a strip of 0.0002 stays free between the two.
 */
function seedOutlines({ seed }: World, { id, position: { latitude, longitude } }: Pick<House, 'id' | 'position'>, color: string) {
  for (const [name, north] of [
    ['North Wing', 0.0004],
    ['South Wing', -0.0004],
  ] as const) {
    // Goes round the rectangle: north-west, north-east, south-east, south-west. In another order
    // the sides would cross.
    const corners = [
      [1, -1],
      [1, 1],
      [-1, 1],
      [-1, -1],
    ] as const;
    const coordinates = corners.map(([up, right]) =>
      seed.insert('Corvanta.Coordinate', {
        latitude: degrees(latitude + north + up * 0.0003),
        longitude: degrees(longitude + right * 0.0007),
      }),
    );
    // The inner insert runs first, so the polygon has its id before the sub-region refers to it.
    seed.insert('Corvanta.SubRegion', { name, property_id: id, polygon_id: seed.insert('Corvanta.Polygon', { name, color, coordinates }) });
  }
}
