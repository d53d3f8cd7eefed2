/*
 * Lets UserLoginApplication draw into the tile, which serves as its region, with /user as the
 * redirect.
 */
import { UserLoginApplication } from '../../../../lib/session/user-login';
import { screens, siteSettings } from '../../../../lib/shell';

export default screens({
  title: 'Registration',
  needs: { siteSettings },
  routes: { '': ({ tile }) => void new UserLoginApplication().createView({ region: tile, redirect: '/user' }) },
});
