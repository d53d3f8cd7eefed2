/*
 * Fills the space of a list that has no rows, either with the reason why there are none or with
 * placeholder lines of uneven width.
 */
import searchSign from '@tabler/icons/outline/search.svg?raw';
import { html } from 'lit-html';
import type { AnyRecord } from '../../data';
import { reportFailure } from '../feedback/messages';
import { emptyState, failedState } from '../feedback/states';
import type { AnyView } from '../view';
import { buildView } from '../view-source';
import type { ListSettings } from './options';

/** Says why a list shows nothing. A list that could not be fetched must not look like one without records. */
export function noRows<R extends AnyRecord>(owner: AnyView, { collection, emptyView }: ListSettings<R>, query = '') {
  const retry = () => collection.fetch().catch(reportFailure);
  // Records from an earlier fetch outweigh a later problem: the failure shows only while the
  // collection is empty.
  if (collection.problem && !collection.length) return failedState({ problem: collection.problem, retry });
  if (emptyView) return owner.place('empty', () => buildView(emptyView, {}));
  return emptyState(query ? { picture: searchSign, text: `Nothing matches “${query}”.` } : {});
}

const widths = [70, 50, 62, 44, 58];

export function skeletonRows(span: number) {
  // The index moves by one per row and by two per column, so neighbours differ: row 1, column 2
  // gives (1 + 4) % 5 = 0, which is 70%.
  const cell = (row: number, column: number) => html`
    <td><i class="skeleton line" style=${`width:${widths[(row + 2 * column) % widths.length]}%`}></i></td>`;
  return widths.map(
    (_, row) => html`
    <tr class="skeleton-row" aria-hidden="true">${Array.from({ length: span }, (_, column) => cell(row, column))}</tr>`,
  );
}
