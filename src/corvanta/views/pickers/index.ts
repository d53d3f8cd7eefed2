import './pickers.css';

export * from './event-targets';
export * from './multi-select';
