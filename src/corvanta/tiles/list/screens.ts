import { listOf } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { CollectionView } from '../../../lib/views';
import { allPromise } from '../../state';
import { GenericEmptyView } from '../../views';
import { CorvantaListTileUniversityView } from './university-view';

// A list of its own: what is changed on a card is saved nowhere, and must not show on other screens.
const universities = () => listOf('Corvanta.University').fetch({ expand: ['propertys'] }, { suppressSpinner: true });

export default screens({
  title: 'Universities',
  routes: {
    '': () => undefined,
    async universities() {
      const [collection] = await Promise.all([universities(), allPromise()]);
      return new CollectionView({
        collection,
        className: 'stack',
        childView: model => new CorvantaListTileUniversityView({ model }),
        emptyView: () => new GenericEmptyView({}),
      });
    },
  },
});
