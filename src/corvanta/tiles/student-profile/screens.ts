/*
 * Maps the tile's routes to the screens for the profile, its editing and the password. The role is
 * settled first, and shared.memberPicture is read only after that.
 */
import { screens } from '../../../lib/shell';
import { roleOrLogout, shared } from '../../state';
import { CorvantaStudentProfileTileStudentPasswordEditView } from './password';
import { CorvantaStudentProfileTileStudentProfileEditView, CorvantaStudentProfileTileStudentProfileView } from './profile';
import './profile.css';

export default screens({
  title: 'Profile',
  needs: { role: () => roleOrLogout().then(() => shared.memberPicture) },
  routes: {
    '': CorvantaStudentProfileTileStudentProfileView,
    edit: CorvantaStudentProfileTileStudentProfileEditView,
    password: CorvantaStudentProfileTileStudentPasswordEditView,
  },
});
