import done from '@tabler/icons/outline/circle-check.svg?raw';
import { parseQuery, screens } from '../../../lib/shell';
import { EmptyView } from '../../../lib/views';

export default screens({
  title: 'Confirmation',
  routes: {
    '': ({ tile }) => {
      const isGeneric = { ...parseQuery(), ...tile.query }.generic === 'true';
      const text = isGeneric ? 'Thank you. That is done.' : 'Thank you. Your account is confirmed.\nYou can now login in the app.';
      return new EmptyView({ picture: done, text });
    },
  },
});
