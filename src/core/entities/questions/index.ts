export * from './question-option';
