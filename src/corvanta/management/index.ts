export { accountColumns, accountList, memberFields, MemberForm, newPasswordNote, passwordFields } from './accounts';
export { ManagedList } from './managed-list';
export { editorForm, removal, type InstanceView } from './frames';
export { fieldCard, propertyTitle, titled } from './layout';
export { regionName, reportingType, UniversityEditor, type University } from './universities';
