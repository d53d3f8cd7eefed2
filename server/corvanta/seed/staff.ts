/*
 * Creates the people who run the houses and ties them to portfolios, teams and roles. It reads
 * world.houses, so the places must be seeded before it, and it leaves two things behind for the
 * posts: world.corporateManager and the host of each house. Three accounts have fixed addresses
 * for signing in; the other people are colleagues, with random names where none is given.
 */
import { minutesAgo } from './clock';
import { someFirstName, someLastName, somePhone } from './names';
import type { House, World } from './world';

/**
 * The order counts: seedTeam gives the first title the events role and the rest the reception
 * role.
 */
const roleTitles = ['Resident adviser', 'Front desk', 'Night supervisor'];

export function seedStaff(world: World) {
  const { seed, picture, person, houses } = world;
  const administrator = seed.server.records('Core.Member').first({ email: 'admin@example.com' })!;
  seed.save('Core.Member', { image: picture('jun') }, administrator.id);
  seed.insert('Corvanta.Administator', { member_id: administrator.id });

  const tom = { firstname: 'Tom', lastname: 'Walker', email: 'corporate@example.com', image: picture('tom') };
  world.corporateManager = seed.insert('Corvanta.CorporateManager', { member_id: person(tom, { role: 'corporate manager' }) });
  seed.insert('Corvanta.CorporateManager', { member_id: colleague(world, 'Sofia', 'Novak') });
  // One general manager for all portfolios, inserted before their own property managers and
  // therefore the first of that kind that seedPosts finds.
  const general_manager_id = seed.insert('Corvanta.PropertyManager', { member_id: colleague(world, 'Ruth', 'Anders') });

  const priya = { firstname: 'Priya', lastname: 'Nair', email: 'staff@example.com', image: picture('priya') };
  // A Set keeps the order of first appearance, so index 0 is the first portfolio of the table. Its
  // lead is Priya, who can sign in as staff; the others are led by colleagues.
  for (const [index, portfolio] of [...new Set(houses.map(house => house.portfolio))].entries()) {
    const own = houses.filter(house => house.portfolio === portfolio);
    const lead = staffMember(world, index ? colleague(world) : person(priya, { role: 'staff' }), own);
    const property_manager_id = seed.insert('Corvanta.PropertyManager', { member_id: colleague(world) });
    const { name } = seed.server.records('Corvanta.Portfolio').get(portfolio);
    const team_members = own.flatMap(house => seedTeam(world, house));
    const team_id = seed.insert('Corvanta.Team', { name: `${name} team`, property_manager_id, team_members });
    // The portfolio was inserted without these ids, since its people could not exist before its
    // houses did.
    seed.save('Corvanta.Portfolio', { pelbrook_staff_id: lead, property_manager_id, general_manager_id, team_id }, portfolio);
    for (const house of own) house.host = lead;
  }

  // Somebody who looks after one property only, beside the head of its portfolio.
  const banksia = houses[1]!;
  // Has to come after the loop, which would otherwise set the host back to the lead. The lead
  // keeps the house among the managed ones, so two people look after it.
  banksia.host = staffMember(world, colleague(world, 'Omar', 'Rossi'), [banksia]);
  const signIn = seed.save('Corvanta.CheckInForm', {
    check_in_form_name: 'Evening sign-in',
    email: 'front-desk@example.com',
    tabular_pdf: 1,
  });
  // The form must be saved first, because its questions are placed in the content area that the
  // saved record names.
  seed.place(signIn.content_area_id, [
    { tile: 'Core.TextFieldQuestionTile', settings: { name: 'Student ID', required: 1 } },
    { tile: 'Core.TextFieldQuestionTile', settings: { name: 'Property ID', required: 1 } },
    { tile: 'Core.SignatureQuestionTile', settings: { name: 'Signature', required: 1 } },
  ]);
}

/**
 * The defaults are drawn on each call, and only for a name that is left out: Sofia Novak uses up
 * no draws for hers.
 */
function colleague({ person, chance }: World, firstname = someFirstName(chance), lastname = someLastName(chance)) {
  const account = { logged_in: minutesAgo(chance.between(20, 6000)) };
  return person({ firstname, lastname, phone: somePhone(chance) }, account);
}

const staffMember = ({ seed, chance }: World, member_id: number, houses: readonly House[]) =>
  seed.insert('Corvanta.PelbrookStaff', { member_id, contact_number: somePhone(chance), manage_propertys: houses.map(({ id }) => id) });

/**
 * Makes three new members for one house, one per title, and returns their ids so that the caller
 * can join them into the portfolio's team.
 */
function seedTeam(world: World, { id, portfolio }: House) {
  const members = roleTitles.map(roletitle =>
    world.seed.insert('Corvanta.TeamMember', { member_id: colleague(world), roletitle, portfolio_id: portfolio, propertys: [id] }),
  );
  const role = { property_id: id, can_view_events: 1 };
  // Both roles may see events; only this one, held by the resident adviser, may change them.
  world.seed.insert('Corvanta.Role', { ...role, name: 'Events host', can_change_events: 1, has_roles: members.slice(0, 1) });
  world.seed.insert('Corvanta.Role', { ...role, name: 'Reception', has_roles: members.slice(1) });
  return members;
}
