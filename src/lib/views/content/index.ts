export * from './content-area';
export * from './document-submission';
export * from './tile-runner';
