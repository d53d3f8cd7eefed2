export * from './addresses';
export * from './csv';
export * from './markup';
export * from './search';
export * from './typed';
export * from './words';
