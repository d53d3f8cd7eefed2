export * from './administator';
export * from './ads-piece';
export * from './check-in-form';
export * from './starrez-database';
export * from './student-import';
