export { Documents } from './documents';
export { whereverItIs } from './reading';
