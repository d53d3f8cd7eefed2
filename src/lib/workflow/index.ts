export { WorkflowAdminExtension, WorkflowExtension, type WorkflowOptions } from './extension';
