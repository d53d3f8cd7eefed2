/*
 * Makes up people for the examples, as plain rows, as a list or as a paged list. Every value is
 * worked out from the row's position, so nothing is random and pictures or tests can rely on it.
 */
import { listOf, pagedListOf, type PagingOptions } from '../lib/data';

const firstNames = ['Ava', 'Leila', 'Noah', 'Amara', 'Oscar', 'Mia', 'Émile', 'Priya', 'Tom', 'Sofia', 'Jun', 'Omar', 'Ruth'];
const lastNames = ['Cohen', 'Haddad', 'Larsen', 'Okafor', 'Silva', 'Reed', 'Novak', 'Rossi', 'Sato', 'Anders', 'de Vries'];
const houses = ['Wattle House', 'Banksia Court', 'Saltbush Terrace'];
const statuses = ['Ok', 'Late', 'Ok', 'Unknown', 'Ok', 'Welfare Alert', 'Ok'];

/** Invented people, the same at every call. */
export function personRows(count: number) {
  return Array.from({ length: count }, (_, position) => {
    // With 13 first and 11 last names, which share no factor, a full name comes again only after
    // 143 rows.
    const firstname = firstNames[position % firstNames.length]!;
    const lastname = lastNames[position % lastNames.length]!;
    // Ids count from 1. Every fifth person is inactive, and rooms stay within 1 to 420: position
    // 12 gives 444 % 420 + 1 = 25.
    return {
      id: position + 1,
      firstname,
      lastname,
      email: `${firstname}.${lastname}${position + 1}@example.org`.toLowerCase().replace(' ', ''),
      active: position % 5 === 4 ? 0 : 1,
      house: houses[position % houses.length],
      room: 1 + ((position * 37) % 420),
      status: statuses[position % statuses.length],
    };
  });
}

export const people = (count: number) => listOf('Core.Member', personRows(count), { fromServer: true });

/** A paged list that turns its pages without a server. */
export function pagedPeople(count: number, options?: PagingOptions) {
  const list = pagedListOf('Core.Member', options);
  const rows = personRows(count);
  const { pageSize } = list.state;
  // 45 people at 20 a page make 3 pages.
  const lastPage = Math.ceil(count / pageSize);
  // Replaces the method on this one list; others still ask the server.
  list.getPage = async currentPage => {
    Object.assign(list.state, { currentPage, lastPage, totalPages: lastPage, totalRecords: count });
    return list.set(rows.slice((currentPage - 1) * pageSize, currentPage * pageSize), { fromServer: true }).trigger('sync', list);
  };
  // Nothing in getPage awaits, so the first page is filled in before the list is returned.
  void list.getPage(1);
  return list;
}
