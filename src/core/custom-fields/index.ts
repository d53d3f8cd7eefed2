import '../late';

export { customFieldsAdministration } from './administration';
export { showEditCustomFieldsData } from './values-form';
