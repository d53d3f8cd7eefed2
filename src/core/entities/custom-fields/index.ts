export * from './data-field';
export * from './data-field-option';
export * from './data-set';
export * from './data-submission';
export * from './data-submission-data';
