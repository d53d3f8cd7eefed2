import { screens } from '../../../lib/shell';
import { roleOrLogout } from '../../state';
import { CorvantaStudentProfileTileStudentPasswordEditView } from './password';
import { CorvantaStudentProfileTileStudentProfileEditView, CorvantaStudentProfileTileStudentProfileView } from './profile';
import './profile.css';

export default screens({
  title: 'Profile',
  needs: { roleOrLogout },
  routes: {
    '': CorvantaStudentProfileTileStudentProfileView,
    edit: CorvantaStudentProfileTileStudentProfileEditView,
    password: CorvantaStudentProfileTileStudentPasswordEditView,
  },
});
