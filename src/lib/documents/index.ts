export { Documents, type DocumentsOptions } from './documents';
