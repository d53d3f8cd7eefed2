export * from './country';
export * from './currency';
export * from './email';
export * from './plugin';
export * from './setting';
