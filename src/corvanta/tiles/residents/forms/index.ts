import './forms.css';

export { newResident } from '../one-resident';
export { ResidentDetailsPage } from './details-page';
export { FilterView } from './filter';
export { guardianList } from './guardian';
export { ImportTab } from './import-tab';
export { ResidentAddForm, ResidentEditForm } from './resident';
export { SignInForm } from './sign-in';
