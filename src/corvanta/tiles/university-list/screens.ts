/*
 * Lists the universities behind the properties in scope, with the number of students at each.
 * Every property is asked on its own and the answers are joined into one flat array. That array is
 * used twice: keyed by id it gives one row for each university, and whole it gives the sum of
 * students across the properties. The list is for reading, with creation hidden.
 */
import { html } from 'lit-html';
import { config } from '../../../lib/config';
import { listOf } from '../../../lib/data';
import { compareIds, type Id } from '../../../lib/entity';
import { screens } from '../../../lib/shell';
import { View } from '../../../lib/views';
import { ManagedList, regionName, reportingType, titled, UniversityEditor, type University } from '../../management';
import { scopeRoutes } from '../../scope';
import { allPromise } from '../../state';
import { universitiesByProperty } from '../../staff-lists';

export default screens({
  title: 'Universities',
  needs: { allPromise },
  routes: scopeRoutes(({ scopedProperties }) => universitiesAt(scopedProperties.map(property => property.id!))),
});

/** A university that several of the properties report to is listed once, with the students of them all. */
async function universitiesAt(properties: readonly Id[]) {
  // The requests run side by side, and one that fails rejects the whole list rather than leaving
  // its property's students out of the sums.
  const answered = (await Promise.all(properties.map(universitiesByProperty))).flatMap(({ models }) => models);
  const byId = new Map(answered.map(university => [String(university.id), university]));
  // Sums over `answered`, not over `byId`, which has kept just one record per university. With an
  // attendance of 12 at one property and 5 at another, the row shows 17. A missing or non-numeric
  // attendance counts as 0, so it can't turn the sum into NaN.
  const studentsOf = ({ id }: University) =>
    answered.filter(one => compareIds(one.id, id)).reduce((sum, { attributes }) => sum + (Number(attributes.attendance) || 0), 0);
  const list = new ManagedList<University>({
    superListCollection: listOf('Corvanta.University').reset([...byId.values()]),
    superListColumns: [
      { heading: 'Name', key: 'name' },
      { heading: 'Email Preference', cell: university => reportingType(university.get('email_preference')) },
      { heading: 'Region', cell: regionName },
      { heading: 'Students', cell: studentsOf, value: studentsOf },
    ],
    superListExtendedView: () => new UniversityEditor(),
    superListEmptyView: () => new NoUniversities({}),
    hideCreate: true,
    readonly: true,
  });
  // Whoever took them for all universities would miss students beside the list of residents.
  return titled('Universities that require curfew management', list);
}

class NoUniversities extends View {
  static override className = 'veska-empty';

  override template() {
    const contact = html`<a href="mailto:${config.supportEmail}">${config.supportEmail}</a>`;
    const text =
      'Only Students associated with Universities that require curfew management will be shown here. ' +
      'If you require a University to be added for Under 18 Management, please contact ';
    return html`<p>${text}${contact}</p>`;
  }
}
