export { exportSubmissions } from './export';
export { SubmissionList, type SubmissionListOptions } from './list';
export { SubmissionView, type SubmissionViewOptions } from './submission';
