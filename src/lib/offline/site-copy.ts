import { config } from '../config';
import { Aborted, keepRecordsOn, listOf, Refused, within, type AnyList } from '../data';
import { getLogger } from '../log';
import { confirm, reportFailure, showMessage } from '../views';
import { refusalText } from '../session';
import { forgetLog, logDb, logFile } from './log';
import type { OfflineCopy } from './offline-copy';
import { unsentText } from './open-copy';
import { connectTo } from './remote';
import { initDatabase, siteFileOf, type SiteDatabase, type Whose } from './site-database';
import { importDatabase } from './support/import';
import { MobileAppSupport } from './support/support';
import { uploadDatabase, type Upload } from './support/upload';
import { SyncSchedule } from './sync-schedule';
import { VersionCheck } from './version-check';

declare module '../shell/start' {
  interface SetByPage {
    /** For a developer's console. Like `uploadDatabase` it is there only while somebody is signed in to the app. */
    importDatabase?: SiteCopy['importDatabase'];
    uploadDatabase?: SiteCopy['uploadDatabase'];
  }
}

/** One person's copy of one site, from their login to their logout. */
export class SiteCopy {
  private database?: SiteDatabase;
  private schedule?: SyncSchedule;
  private readonly version = new VersionCheck();
  private isLossAgreed = false;

  private constructor(private readonly whose: Whose) {}

  static async open(whose: Whose) {
    const site = new SiteCopy(whose);
    if (config.isSync) await site.connect();
    if (window.VESKA) {
      window.VESKA.importDatabase = site.importDatabase.bind(site);
      window.VESKA.uploadDatabase = site.uploadDatabase.bind(site);
    }
    site.version.checkForUpdatesOrLogout().catch(reportFailure);
    return site;
  }

  get copy() {
    return this.database?.copy;
  }
  get isRunning() {
    return !!this.copy?.isRunning;
  }
  /** Whether a sync may be cut off: nobody should have to wait for a fetch that they cannot even see. */
  get mayBeCutOff() {
    return config.syncInBackground && this.copy?.state.way !== 'push';
  }

  /** Without a copy there is nothing that could be behind. */
  async sync(collections: readonly AnyList[], { silent = false } = {}) {
    if (!this.schedule) return true;
    const { problem, refused } = await this.schedule.sync(collections.length ? { entities: collections.map(({ entity }) => entity) } : {});
    if (!silent) this.schedule.display.tellRefusals(refused, { again: true });
    if (!silent && problem) tellProblem(problem);
    return !problem && !refused.length;
  }

  /** A whole sync where that disturbs nobody; otherwise only a look at whether there is anything new. */
  async backgroundSync() {
    if (!this.copy || this.isRunning) return;
    if (config.syncInBackground) return void (await this.sync([], { silent: true }));
    const count = await this.copy.countNews();
    getLogger('VESKA.Sync').info(`Clean data available: ${count}`);
    if (count) showMessage('alert', 'Looks like you need to sync!');
  }

  /** The app is put away, or its network is gone. Until it is back, the site's pages may have been corrected. */
  abort() {
    this.copy?.abort();
    if (config.syncInBackground) this.schedule?.owe();
  }
  carryOn() {
    this.schedule?.carryOn();
  }

  /** The server is tried first: otherwise the copy would be gone, and nothing could take its place. */
  async resync() {
    if (!config.isSync) return;
    await listOf('Core.Plugin').fetch();
    await this.disconnect();
    const connecting = this.connect({ afresh: true });
    keepRecordsOn(connecting.then(() => this.copy));
    await connecting;
    // What has gone wrong is on screen, and a reload would take it away.
    if (!this.copy || !(await this.sync([]))) throw new Aborted();
  }

  async mayLogOut() {
    if (!this.copy?.dirtyExists()) return true;
    const loss = `Your changes to ${unsentText(this.copy.state.unsent)} have not been sent yet, and will be lost.`;
    this.isLossAgreed = await confirm(`${loss}\n\nLog out anyway?`, { title: 'Unsent Changes', warning: true });
    return this.isLossAgreed;
  }

  /** Somebody who was logged out without being asked finds their unsent work again at their next login. */
  async close() {
    delete window.VESKA?.importDatabase;
    delete window.VESKA?.uploadDatabase;
    let keepsUnsent = true;
    const empty = async (copy: OfflineCopy) => {
      await copy.count();
      keepsUnsent = !this.isLossAgreed && copy.dirtyExists();
      await copy.tables.empty({ keepsUnsent });
    };
    const emptied = this.disconnect(empty).catch(async problem => {
      if (keepsUnsent) throw problem;
      // Deleting records takes room, which a full device lacks. Throwing the whole file away takes none.
      const { tables, close } = connectTo({ name: siteFileOf(this.whose.site), afresh: true });
      await tables.runSql('SELECT 1').finally(close);
    });
    await Promise.all([forgetLog(), emptied]);
  }

  supportView() {
    return new MobileAppSupport({ site: this.whose.site, database: this.database, upload: this.uploadDatabase.bind(this) });
  }

  /** Sends the database of this site to the support team, or without a name the app's log. */
  async uploadDatabase(name?: string | null, reasonForUpload?: string, onProgress?: Upload['onProgress'] | null) {
    const isOwn = name === this.whose.site; // The only site of a server has an empty name.
    const database =
      isOwn || (name && name !== 'logs')
        ? { name, file: siteFileOf(name), tables: isOwn ? this.database?.connection.tables : undefined }
        : { name: 'logs', file: logFile(), tables: logDb?.tables };
    return uploadDatabase({ ...database, reasonForUpload, onProgress });
  }

  /** Runs an SQL dump in this site's database, or in the one that is named (without ".db"). */
  async importDatabase(dumpUrl: string, dbName?: string) {
    const own = siteFileOf(this.whose.site);
    const name = dbName ? `${dbName}.db` : own;
    if (name === own && this.copy) return importDatabase(dumpUrl, this.copy.tables);
    const { tables, close } = connectTo({ name });
    await importDatabase(dumpUrl, tables).finally(close);
  }

  private async connect(options?: { afresh: boolean }) {
    this.database = await initDatabase(this.whose, options);
    this.schedule = this.copy && new SyncSchedule(this.copy, () => this.version.checkForUpdatesOrLogout());
  }

  private async disconnect(lastly?: (copy: OfflineCopy) => Promise<void>) {
    const { copy, connection } = this.database ?? {};
    this.schedule?.stop();
    copy?.abort();
    try {
      // A sync that is waiting for a token or for the version check cannot be cut off, but sends and stores nothing more.
      await within(2000, copy?.idle);
      if (copy) await lastly?.(copy);
    } finally {
      connection?.close();
    }
  }
}

/** Says also what is wrong with single fields: there is no form here that could say it beside them. */
function tellProblem(problem: unknown) {
  if (problem instanceof Refused && Object.keys(problem.errors).length) showMessage('alert', refusalText(problem));
  else reportFailure(problem);
}
