export * from './schedule';
export * from './shell-task';
export * from './task';
