/*
 * Hands the tile to startLogin, with its redirect rows behind a callback.
 */
import { screens } from '../../../../lib/shell';
import { loginNeeds, redirectRows, startLogin } from '../../../login';

export default screens({
  needs: loginNeeds,
  routes: { '': ({ tile }) => void startLogin(tile, { redirect: () => redirectRows(tile) }) },
});
