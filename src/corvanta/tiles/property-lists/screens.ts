import { nothing } from 'lit-html';
import type { EntityList } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { screens } from '../../../lib/shell';
import { Tabs } from '../../../lib/views';
import { ManagedList, regionName, reportingType, titled, UniversityEditor, type University } from '../../management';
import { placesOfPerson } from '../../scope';
import { shared } from '../../state';
import { universitiesByProperty } from '../../staff-lists';

const showAll = () => tabsOver(shared.currentUniversities);

export default screens({
  title: 'Universities',
  needs: { placesOfPerson },
  routes: {
    '': showAll,
    'corporate/property/:propno': async ({ propno }) => tabsOver(await universitiesByProperty(propno), [propno]),
    'corporate/portfolio/:portno': showAll,
  },
});

/** A university that is added here belongs to these properties. */
const tabsOver = (universities: EntityList<'Corvanta.University'>, propertys: Id[] = []) =>
  titled('Universities', new Tabs({ tabs: [{ name: 'University', view: () => list(universities, propertys) }] }));

// Only the answer about one property has `curfew_u18` and `attendance`.
const list = (superListCollection: EntityList<'Corvanta.University'>, propertys: Id[]) =>
  new ManagedList<University>({
    superListCollection,
    superListColumns: [
      { heading: 'Name', key: 'name' },
      { heading: 'U18 report', cell: ({ attributes }) => reportingType(attributes.curfew_u18 ?? attributes.email_preference) },
      { heading: 'Region', cell: regionName },
      {
        heading: 'Students',
        // One that was added here a moment ago has none yet.
        cell: ({ attributes }) => attributes.attendance ?? (propertys.length ? 0 : nothing),
        value: ({ attributes }) => Number(attributes.attendance) || 0,
      },
    ],
    superListExtendedView: () => new ListedUniversity(propertys),
    labels: { update: 'UPDATE', remove: 'REMOVE', cancel: 'CANCEL' },
  });

class ListedUniversity extends UniversityEditor {
  constructor(private readonly propertys: Id[]) {
    super();
  }

  override modelExpand() {
    return { propertys: this.propertys };
  }

  /** A save does not answer with `curfew_u18`, and the row would go on showing the old report. */
  override async save(draft: University) {
    const hasNewReport = 'email_preference' in draft.changes();
    await super.save(draft);
    if (hasNewReport) draft.attributes.curfew_u18 = null;
    return draft;
  }

  remove(university: University) {
    return university.destroy();
  }
}
