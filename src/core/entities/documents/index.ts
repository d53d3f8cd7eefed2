export * from './action';
export * from './document';
export * from './logic';
export * from './rule';
export * from './submission';
export * from './submission-data';
