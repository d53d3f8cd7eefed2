export * from './cost';
export * from './cost-classification';
