export * from './supermenu-link';
