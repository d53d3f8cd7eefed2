export * from './chart-data';
export * from './setup-todo';
export * from './social-campaign';
export * from './social-todo-message';
export * from './timeline';
