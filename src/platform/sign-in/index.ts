export * from './facebook';
export * from './google';
export * from './window';
