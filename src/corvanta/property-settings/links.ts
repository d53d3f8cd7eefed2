/*
 * Lists the links of a property in three columns, where a row opens into a form for the same three
 * values.
 */
import type { RecordOf } from '../../lib/data';
import { icon } from '../../lib/views';
import { ManagedList } from '../management';
import { ProjectIcons } from '../views';
import type { Settings } from './settings';

export const linksPane = ({ links, property }: Settings) =>
  new ManagedList<RecordOf<'Corvanta.Link'>>({
    superListCollection: links,
    superListColumns: [
      { heading: 'Name', key: 'link_name' },
      { heading: 'Url', key: 'link_url' },
      { heading: 'Category', key: 'link_category' },
    ],
    expandLabel: icon(ProjectIcons.iconEdit),
    superListExtendedView: () => ({
      // Supplies the id of the stored property as `property_id`, which has no field in the form,
      // so nobody enters it by hand.
      modelExpand: () => ({ property_id: property.stored.id }),
      content: form =>
        form.fields({
          link_name: { label: 'Name', tooltip: '', width: 'medium-3' },
          link_url: { label: 'Url', tooltip: '', width: 'medium-6' },
          link_category: { label: 'Category', tooltip: '', width: 'medium-3' },
        }),
    }),
  });
