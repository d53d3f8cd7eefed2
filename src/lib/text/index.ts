export * from './addresses';
export * from './csv';
export * from './lookup';
export * from './markup';
export * from './words';
