export * from './slide-builder/definition';
