export * from './cost';
export * from './cost-classification';
export * from './payment';
