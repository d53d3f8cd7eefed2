import { listOf, once, type RequestOptions } from '../../../lib/data';
import { reportFailure } from '../../../lib/views';
import { allPromise, shared } from '../../state';

const expansions = {
  plain: ['staffs', 'universitys', 'sub_regions', 'polygon'],
  withStats: ['property_stats', 'staffs', 'universitys', 'ignore_attendance'],
};

/** What the screens of the corporate portal share. Each list is fetched once while the tile runs, and again only after a failure. */
export class PortalData {
  readonly currentCorporateAdmins = listOf('Corvanta.CorporateManager');
  readonly currentPelbrookStaff = listOf('Corvanta.PelbrookStaff');
  private options: RequestOptions = {};

  private readonly people = once(() =>
    Promise.all([
      this.currentCorporateAdmins.fetch({ expand: ['member_id'] }, this.options),
      this.currentPelbrookStaff.fetch({ expand: ['member_id', 'manage_propertys'] }, this.options),
      shared.currentUniversities.fetch({ expand: ['propertys'] }, this.options),
      // An administrator has no role, with which the portfolios would have come: every property would seem to be without one.
      !shared.currentUser && shared.currentPortfolios.fetch({}, this.options),
    ]),
  );
  private readonly properties = once(() => this.fetchProperties(expansions.plain));
  private readonly statistics = once(() => this.fetchProperties(expansions.withStats));

  async loadData({ includeStats = false, showSpinner = true } = {}) {
    await allPromise();
    this.options = { suppressSpinner: !showSpinner, suppressStatus: !showSpinner };
    await Promise.all([this.people(), includeStats ? this.statistics() : this.properties()]);
  }

  /** For a screen that shows at once and fills when the answers come. */
  async startLoading() {
    await allPromise();
    this.loadData().catch(reportFailure);
  }

  /** Fills the shared list by way of another: asked directly, it would drop this answer for a later one with the other expansion. */
  private async fetchProperties(expand: readonly string[]) {
    const { currentProperties } = shared;
    const answer = await listOf('Corvanta.Property').fetch({ params: { expand } }, this.options);
    currentProperties.set(answer.models, { fromServer: true });
  }
}
