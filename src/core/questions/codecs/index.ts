export * from './contents';
export * from './options';
export * from './records';
export * from './values';
