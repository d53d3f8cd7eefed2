import '../definitions';

export * from './file';
export * from './page-tile';
export * from './supermenu-link';
