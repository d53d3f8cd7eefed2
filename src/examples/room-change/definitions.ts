export * from './room-change';
