export * from './definitions';
export * from './supermenu-builder/definition';
export * from './supermenu/definition';
