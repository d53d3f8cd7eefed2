/*
 * Draws names and phone numbers for seeded people and puts names into a form fit for addresses.
 * Each draw moves the state of the given `Chance`, so the order of calls decides who is called
 * what.
 */
import type { Chance } from './chance';

/**
 * Splitting on any whitespace lets the list wrap, but a space at either end would add an empty
 * name.
 */
const firstNames = `Aarav Aisha Alice Amara Anika Archie Aria Ava Bao Ben Camila Charlie Chloe Dara Diego Eli Elif Ella Emeka Emma Ethan
  Farah Finn Freya Gabriel Grace Hamish Hana Harper Hugo Imogen Isaac Isla Jack Jia Jonas Kai Kavya Kenji Lachlan Leila Leo Lina Lucas
  Maeve Mateo Maya Mei Minh Nadia Nikhil Noah Olivia Oscar Pia Rafael Ravi Rosa Ruby Sana Sienna Tariq Tess Theo Uma Vera Wei Yara
  Yusuf Zoe`.split(/\s+/);

/**
 * `inAddress` copes with the accents and apostrophes: Müller becomes muller, O’Brien becomes
 * obrien.
 */
const lastNames = `Abbott Ahmed Alvarez Anders Bailey Banerjee Becker Bianchi Brennan Castillo Chen Cohen Costa Dang Davies Dubois Edwards
  Eriksen Farrell Fernando Fischer Fraser Gill Gupta Haddad Hansen Hayes Huang Ibrahim Ito Jensen Kapoor Kelly Khan Kim Kowalski Larsen
  Lee Lim Lopez MacLeod Mensah Moreau Murphy Müller Nakamura Nguyen O’Brien Okafor Park Patel Petrov Quinn Rahman Reyes Romano Santos
  Sharma Silva Singh Sullivan Tan Taylor Tran Vargas Wang Watson Wong Yilmaz Zhang`.split(/\s+/);

export const someFirstName = (chance: Chance) => chance.pick(firstNames);
export const someLastName = (chance: Chance) => chance.pick(lastNames);

/** Of the range that is kept free for fiction, so that no text message can reach anybody. */
export const somePhone = (chance: Chance) => `+61491570${chance.pick(['006', '156', '157', '158', '159', '110', '313', '737'])}`;

/** "Lilly Pilly Lodge" is "lilly-pilly-lodge". */
export const inAddress = (name: string, joint = '-') =>
  name
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^a-z ]/g, '')
    .replaceAll(' ', joint);
