export * from './alerts';
export * from './events';
export * from './properties';
export * from './residents';
export * from './rules';
