export * from './event-targets';
export * from './multi-select';
