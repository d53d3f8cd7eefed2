export { WorkflowAdminExtension, WorkflowExtension, type WorkflowAdminOptions, type WorkflowOptions } from './extension';
export type { WorkflowApplication } from './application';
