export { forgetSorting } from './arrangement';
export { list, SuperList } from './super-list';
export type { Column, SuperListOptions } from './options';
export type { SuperListItemRow } from './row';
