import { listOf, once, quietly, type RequestOptions } from '../../../lib/data';
import { reportFailure } from '../../../lib/views';
import { placesOfPerson } from '../../scope';
import { shared } from '../../state';

const expansions = {
  plain: ['staffs', 'universitys', 'sub_regions', 'polygon'],
  withStats: ['property_stats', 'staffs', 'universitys', 'ignore_attendance'],
};

/** What the screens of the corporate portal share. Each list is fetched once while the tile runs, and again only after a failure. Statistics are always read anew. */
export class PortalData {
  private readonly people = once(() =>
    Promise.all([
      shared.currentCorporateAdmins.fetch({ expand: ['member_id'] }, quietly),
      shared.currentPelbrookStaff.fetch({ expand: ['member_id', 'manage_propertys'] }, quietly),
      shared.currentUniversities.fetch({ expand: ['propertys'] }, quietly),
    ]),
  );
  private readonly properties = once(() => fetchProperties(expansions.plain));

  async loadData() {
    await placesOfPerson();
    await Promise.all([this.people(), this.properties()]);
  }

  /** For the dashboard. The screens after it show the people, so it does not wait for them. */
  async loadStatistics() {
    await placesOfPerson();
    void Promise.allSettled([this.people()]);
    await fetchProperties(expansions.withStats, quietly);
  }

  /** For a screen that shows at once and fills when the answers come. */
  async startLoading() {
    await placesOfPerson();
    this.loadData().catch(reportFailure);
  }
}

/** Fills the shared list by way of another: asked directly, it would drop this answer for a later one with the other expansion. */
async function fetchProperties(expand: readonly string[], options?: RequestOptions) {
  const { currentProperties } = shared;
  const answer = await listOf('Corvanta.Property').fetch({ params: { expand } }, options);
  currentProperties.set(answer.models, { fromServer: true });
}
