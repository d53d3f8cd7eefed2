import { screens } from '../../../../lib/shell';
import { loginNeeds, redirectRows, startLogin } from '../../../login';

export default screens({
  needs: { ...loginNeeds, redirect: redirectRows },
  routes: { '': ({ tile, redirect }) => void startLogin(tile, { redirect }) },
});
