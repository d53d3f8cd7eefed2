import chevronDown from '@tabler/icons/outline/chevron-down.svg?raw';
import { html } from 'lit-html';
import type { AnyPagedList, AnyQuery } from '../../data';
import { icon } from '../icon';

const orders = {
  none: { spoken: 'none', className: '', next: 'ASC' },
  ASC: { spoken: 'ascending', className: 'sort_asc', next: 'DESC' },
  DESC: { spoken: 'descending', className: 'sort_desc', next: undefined },
} as const;

interface Sortable {
  text: string;
  /** The name by which the server sorts. */
  key: string;
  className?: string;
  sortBy(key?: string, direction?: AnyQuery['direction']): void;
}

/** The heading of a column by which the server sorts `list`: ascending, then descending, then in the server's own order. */
export function sortHeading(list: AnyPagedList, { text, key, className: own = '', sortBy }: Sortable) {
  const { sort, direction = 'ASC' } = list.query;
  const { spoken, className, next } = orders[sort === key ? direction : 'none'];
  return html`<th scope="col" class="${own} ${className}" data-sort-key=${key} aria-sort=${spoken}>
    <button type="button" @click=${() => sortBy(next && key, next)}>${text}${icon(chevronDown)}</button></th>`;
}
