export * from './content-area';
export * from './layout';
export * from './layout-file';
export * from './page';
export * from './page-tile';
export * from './page-tile-type';
export * from './tile';
export * from './tile-type';
