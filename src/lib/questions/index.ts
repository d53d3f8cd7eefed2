export { Answering, prepareKinds } from './answering';
export { questionScreens, type Asked, type Asking } from './front';
export { settingsOf } from './registry';
