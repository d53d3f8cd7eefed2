import { listOf, once, type RequestOptions } from '../../../lib/data';
import { reportFailure } from '../../../lib/views';
import { placesOfPerson } from '../../scope';
import { shared } from '../../state';

const expansions = {
  plain: ['staffs', 'universitys', 'sub_regions', 'polygon'],
  withStats: ['property_stats', 'staffs', 'universitys', 'ignore_attendance'],
};

/** What the screens of the corporate portal share. Each list is fetched once while the tile runs, and again only after a failure. Statistics are always read anew. */
export class PortalData {
  private options: RequestOptions = {};

  private readonly people = once(() =>
    Promise.all([
      shared.currentCorporateAdmins.fetch({ expand: ['member_id'] }, this.options),
      shared.currentPelbrookStaff.fetch({ expand: ['member_id', 'manage_propertys'] }, this.options),
      shared.currentUniversities.fetch({ expand: ['propertys'] }, this.options),
    ]),
  );
  private readonly properties = once(() => this.fetchProperties(expansions.plain));

  async loadData() {
    await placesOfPerson();
    this.options = {};
    await Promise.all([this.people(), this.properties()]);
  }

  /** For the dashboard. The screens after it show the people, so it does not wait for them. */
  async loadStatistics() {
    await placesOfPerson();
    this.options = { suppressSpinner: true, suppressStatus: true };
    void Promise.allSettled([this.people()]);
    await this.fetchProperties(expansions.withStats);
  }

  /** For a screen that shows at once and fills when the answers come. */
  async startLoading() {
    await placesOfPerson();
    this.loadData().catch(reportFailure);
  }

  /** Fills the shared list by way of another: asked directly, it would drop this answer for a later one with the other expansion. */
  private async fetchProperties(expand: readonly string[]) {
    const { currentProperties } = shared;
    const answer = await listOf('Corvanta.Property').fetch({ params: { expand } }, this.options);
    currentProperties.set(answer.models, { fromServer: true });
  }
}
