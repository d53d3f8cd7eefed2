// What the two login extensions do alike. Each has its own screens and events.
export * from './agreements';
export * from './demo';
export * from './groups';
export * from './providers';
export * from './recovery';
export * from './redirect';
export * from './registration';
export * from './screen';
export * from './sign-in';
export * from './site';
export * from './success';
