import { AnyPagedList, pagedListOf, type AnyList } from '../../data';
import { isSearched, type EntityName } from '../../entity';
import { finds } from '../../text';
import type { Item } from './choices';

type Choices = AnyList | readonly Item[] | undefined;

/** Choices that come at once, and for each search. */
const some = 200;
/** Where there are no more than these, the others follow by themselves. */
const few = 1000;

/** The records of a kind as choices. Of thousands only some come, until somebody looks for others: see `fetchRest` and `lookFor`. */
export function fetchLongList(name: EntityName, expand: readonly string[]) {
  const list: AnyPagedList = pagedListOf(name, { mode: 'infinite', pageSize: some });
  void list.refresh({ expand }, quietly).then(() => {
    if (list.state.totalRecords <= few) void fetchRest(list);
  });
  return list;
}

/** Whether there are more choices than have come. */
export const isCutShort = (choices: Choices): choices is AnyPagedList => choices instanceof AnyPagedList && choices.hasNextPage();

/** What is on its way for each list. */
const coming = new WeakMap<AnyList, Promise<unknown>>();

/** Ends when all choices are there, or could not be fetched: the list has its `problem`. */
export async function fetchRest(choices: Choices) {
  if (!isCutShort(choices)) return;
  const rest = coming.get(choices) ?? Promise.allSettled([choices.getPagesUpTo(choices.state.lastPage, quietly)]);
  coming.set(choices, rest);
  await rest;
  coming.delete(choices);
}

/** What was last looked for in each list. */
const sought = new WeakMap<AnyList, string>();

/** Ends when the choices that a text names are there. Where the server finds none, or does not know this search, all are fetched. */
export async function lookFor(text: string, choices: Choices) {
  if (!text || !isCutShort(choices)) return;
  sought.set(choices, text);
  await new Promise(typed => setTimeout(typed, 200));
  if (sought.get(choices) !== text) return; // Somebody goes on typing.
  const { entity, query } = choices;
  const { display = '' } = entity;
  const found: AnyPagedList = pagedListOf(entity.name as EntityName, { pageSize: some });
  if (isSearched(entity, display)) await found.refresh({ ...query, where: { [display]: text } }, quietly);
  const isAnswer = found.length && found.models.every(record => finds(text, record.displayText));
  if (isAnswer) choices.add(found.models.filter(({ id }) => !choices.get(id)));
  else await fetchRest(choices);
}

const quietly = { suppressSpinner: true };
