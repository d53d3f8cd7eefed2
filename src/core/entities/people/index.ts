export * from './group';
export * from './member';
export * from './member-address';
export * from './redirect';
export * from './user';
export * from './user-login';
