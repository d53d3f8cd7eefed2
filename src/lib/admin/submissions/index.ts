export { refuseAnswered } from './answered';
export { exportSubmissions } from './export';
export { titleBar } from './frame';
export { SubmissionList } from './list';
export { nowhere, SubmissionView, type Spot } from './submission';
