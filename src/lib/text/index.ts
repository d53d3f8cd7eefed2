export * from './addresses';
export * from './lookup';
export * from './markup';
export * from './words';
