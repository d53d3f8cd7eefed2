/*
 * Maps a name to an icon by testing it against a list of patterns, from the top down, and falls
 * back to the link icon when none fits.
 */
import bike from '@tabler/icons/outline/bike.svg?raw';
import book from '@tabler/icons/outline/book-2.svg?raw';
import building from '@tabler/icons/outline/building-community.svg?raw';
import bus from '@tabler/icons/outline/bus.svg?raw';
import link from '@tabler/icons/outline/link.svg?raw';
import talk from '@tabler/icons/outline/message-heart.svg?raw';
import parcel from '@tabler/icons/outline/package.svg?raw';
import route from '@tabler/icons/outline/route.svg?raw';
import school from '@tabler/icons/outline/school.svg?raw';
import tool from '@tabler/icons/outline/tool.svg?raw';
import meal from '@tabler/icons/outline/tools-kitchen-2.svg?raw';
import user from '@tabler/icons/outline/user-circle.svg?raw';
import laundry from '@tabler/icons/outline/wash-machine.svg?raw';
import wifi from '@tabler/icons/outline/wifi.svg?raw';

/**
 * Order decides where several words fit: "House rules" gets the book because that pattern stands
 * before the one with "house", and "Bike repairs" gets the tool. The word boundaries keep "Busy"
 * from counting as "bus". Leave out the `g` flag when adding a pattern, since `test` would then
 * remember its position between calls.
 */
const signs: [RegExp, string][] = [
  [/\b(rules?|handbook|guide)\b/i, book],
  [/\b(repairs?|maintenance)\b/i, tool],
  [/\b(laundry|washing)\b/i, laundry],
  [/\b(parcels?|packages?)\b/i, parcel],
  [/\b(bus|shuttle|transport)\b/i, bus],
  [/\bbikes?\b/i, bike],
  [/\b(talk|counselling|wellbeing)\b/i, talk],
  [/\b(study|library)\b/i, school],
  [/\b(meals?|dining|kitchen)\b/i, meal],
  [/\b(wi-?fi|internet)\b/i, wifi],
  [/\b(getting|travel|directions)\b/i, route],
  [/\b(house|building|residence|facilities)\b/i, building],
  [/\bpersonal\b/i, user],
];

/** Staff give links and their groups only a name. A word in it chooses the sign by which the eye finds them again. */
export const signOf = (name: string) => signs.find(([words]) => words.test(name))?.[1] ?? link;
