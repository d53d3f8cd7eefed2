/**
 * Describes the kinds of event that the seeded houses hold: what is printed about each one, when
 * it starts, how long it lasts, how many tickets there are and what is said afterwards. Idea gives
 * the shape, and ideas holds one entry per kind under a short key. The entries carry no date and
 * no house, so the same one can serve for several events. Nothing here runs; it is plain data for
 * code that builds the events.
 */
export interface Idea {
  name: string;
  /**
   * The name of a drawing, which need not be unique: the dinner borrows the one of the dumplings.
   * The seeded film night is expected to show film.svg.
   */
  picture: string;
  /**
   * Hours and minutes on the 24-hour clock with a leading zero, such as 06:15.
   */
  time: string;
  /**
   * The length, from which an end can be worked out: the swim starts at 06:15 and 105 minutes
   * later it is 08:00. No entry runs past 22:00, the hour at which seedHouse lets the curfew
   * begin.
   */
  minutes: number;
  venue: string;
  /**
   * A number that may have a fraction, as the 22.5 of the dinner; 0 where nothing is charged.
   */
  ticket_price: number;
  /**
   * The upper limit for attendees. The tests expect the dumplings with all 16 places taken and the
   * trivia with all 30, so a change to either number has to be made there as well.
   */
  ticket_count: number;
  event_categories: string[];
  post_colour: string;
  summary: string;
  terms?: string;
  /**
   * Left out where there is nothing to ask. The two entries about food use it for what a guest
   * cannot eat.
   */
  custom_question?: string;
  /** What is said about it afterwards. */
  review: string;
}

/**
 * Since satisfies checks the entries without widening them, a misspelt key such as ideas.flim does
 * not compile. The price is that terms and custom_question exist just on the entries that set
 * them; code that reads them from any entry has to treat it as an Idea first. The names and start
 * order of the first four are visible in the tests of the resident's board.
 */
export const ideas = {
  film: {
    name: 'Rooftop film night',
    picture: 'film',
    time: '19:30',
    minutes: 150,
    venue: 'Level 9 terrace',
    ticket_price: 15,
    ticket_count: 60,
    event_categories: ['Social'],
    post_colour: 'purple',
    summary: 'Beanbags, blankets and a film that the house has voted for. Popcorn is in the price; bring a jumper, it gets windy up there.',
    terms: 'Over 15s only. No glass on the terrace.',
    review: 'A full terrace, a clear sky and not one piece of popcorn left. Vote for the next film at the front desk.',
  },
  swim: {
    name: 'Sunrise ocean swim',
    picture: 'swim',
    time: '06:15',
    minutes: 105,
    venue: 'Front door',
    ticket_price: 0,
    ticket_count: 24,
    event_categories: ['Wellbeing'],
    post_colour: 'teal',
    summary: 'We walk down together and swim between the flags. Hot chocolate afterwards, also for those who only held the towels.',
    terms: 'You must be able to swim 200 metres.',
    review: 'Seventeen degrees and everybody went in. Two of us saw a dolphin; the rest are not convinced.',
  },
  dumplings: {
    name: 'Dumplings for beginners',
    picture: 'dumplings',
    time: '18:00',
    minutes: 120,
    venue: 'Shared kitchen',
    ticket_price: 8,
    ticket_count: 16,
    event_categories: ['Food'],
    post_colour: 'orange',
    summary: 'Roll, fill, fold, eat. Three fillings, one of them vegan, and a recipe card to take upstairs.',
    custom_question: 'Anything you cannot eat?',
    review: 'Three hundred dumplings, some of them even closed. The recipe is on the kitchen door.',
  },
  trivia: {
    name: 'Trivia at the long table',
    picture: 'trivia',
    time: '20:00',
    minutes: 120,
    venue: 'Courtyard',
    ticket_price: 0,
    ticket_count: 30,
    event_categories: ['Social'],
    post_colour: 'blue',
    summary: 'Six rounds, teams of up to five. Come alone and we will find you a team; the winners get a week of free laundry.',
    review: 'Level 4 took it by one point, on a question about wombats. They defend the title next time.',
  },
  plants: {
    name: 'Repot your plants',
    picture: 'plants',
    time: '11:00',
    minutes: 120,
    venue: 'Rooftop garden',
    ticket_price: 0,
    ticket_count: 25,
    event_categories: ['Wellbeing'],
    post_colour: 'green',
    summary: 'Bring a plant that has outgrown its pot, or take a cutting home. Soil, pots and advice are on us.',
    review: 'Forty plants have new homes, and one cactus has been forgiven.',
  },
  futsal: {
    name: 'Futsal, everybody plays',
    picture: 'futsal',
    time: '17:30',
    minutes: 90,
    venue: 'Sports hall',
    ticket_price: 0,
    ticket_count: 20,
    event_categories: ['Sport'],
    post_colour: 'green',
    summary: 'Short games, mixed teams, no experience needed. Wear shoes with light soles.',
    review: 'Nine games and nobody kept the score. Same time next fortnight.',
  },
  swap: {
    name: 'Clothes swap',
    picture: 'swap',
    time: '09:00',
    minutes: 180,
    venue: 'Common room',
    ticket_price: 0,
    ticket_count: 40,
    event_categories: ['Culture'],
    post_colour: 'pink',
    summary: 'Bring up to five clean things that you no longer wear and leave with five that you will. What is left goes to charity.',
    review: 'Two hundred pieces changed hands, and six bags went to the op shop.',
  },
  dinner: {
    name: 'Portfolio dinner',
    picture: 'dumplings',
    time: '18:00',
    minutes: 240,
    venue: 'Town hall',
    ticket_price: 22.5,
    ticket_count: 120,
    event_categories: ['Food'],
    post_colour: 'red',
    summary: 'One long evening for all our houses in town: three courses, a band, and neighbours whom you have not met yet.',
    custom_question: 'Anything you cannot eat?',
    review: 'Thank you all for coming, and for helping to stack the chairs.',
  },
} satisfies { [key: string]: Idea };
