export * from './submission';
export * from './submission-data';
