export { exportSubmissions } from './export';
export { titleBar, type Titled } from './frame';
export { SubmissionList, type SubmissionListOptions } from './list';
export { nowhere, SubmissionView, type Spot, type SubmissionViewOptions } from './submission';
