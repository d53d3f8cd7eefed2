import { castId, counterpartOf, generateUuid, withEdits, type Row } from '../../entity';
import { editsColumnOf, type Link, type Table } from './layout';

// A list that is merged part by part stands in its row twice: as it is shown, and as the edits that the server has not seen.

/** One unsent edit, with the number of its change. */
export interface Edit {
  part: Row;
  number: number;
}

export const mergedLinks = ({ links }: Table) => links.filter(({ onePer }) => onePer);
export const editsIn = (row: Row | undefined, link: Link): Edit[] => row?.[editsColumnOf(link)] ?? [];

/** The two columns after a screen has saved these edits. `list` is nothing while its parts were never loaded, and stays so. */
export function afterSave(link: Link, list: Row[] | null, earlier: readonly Edit[], parts: readonly Row[], number: number) {
  let edits = [...earlier];
  for (const given of parts) {
    const replaced = counterpartOf(given, partsIn(edits), link.onePer);
    const known = replaced ?? counterpartOf(given, list ?? [], link.onePer);
    const part = { ...given, id: known?.id ?? given.id, cid: given.cid ?? known?.cid ?? generateUuid() };
    edits = [...edits.filter(edit => edit.part !== replaced), { part, number }];
  }
  return columns(link, list, edits);
}

/** The two columns after the server has told its list. Its parts keep the `cid`s by which open screens know them. */
export function afterAnswer(link: Link, answered: readonly Row[], stored: Row | undefined) {
  const known: Row[] = stored?.[link.held] ?? [];
  const list = answered.map(part => ({ ...part, id: castId(part.id), cid: counterpartOf(part, known, link.onePer)?.cid ?? part.cid }));
  const edits = editsIn(stored, link).map(({ part, number }) => ({
    part: { ...part, id: counterpartOf(part, list, link.onePer)?.id ?? part.id },
    number,
  }));
  return columns(link, list, edits);
}

const partsIn = (edits: readonly Edit[]) => edits.map(({ part }) => part);

const columns = (link: Link, list: readonly Row[] | null, edits: readonly Edit[]): Row => ({
  [link.held]: list && withEdits(list, partsIn(edits), link.onePer),
  [editsColumnOf(link)]: edits,
});
