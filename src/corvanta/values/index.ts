export * from './alerts';
export * from './brands';
export * from './curfew';
export * from './events';
export * from './properties';
export * from './residents';
export * from './rules';
export * from './status';
