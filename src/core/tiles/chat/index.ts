export * from './participant-details/definition';
