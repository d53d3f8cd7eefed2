export * from './country';
export * from './currency';
export * from './email';
export * from './setting';
