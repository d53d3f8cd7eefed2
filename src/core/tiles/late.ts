export * as builders from './builders';
export * as chat from './chat';
export * as dashboards from './dashboards';
export * as documents from './documents';
export * as menus from './menus';
export * as questions from './questions';
