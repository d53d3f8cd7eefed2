export * from './definitions';
export * from './multi-group-selector/definition';
