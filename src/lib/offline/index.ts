import { device } from '../../platform/device';
import { config } from '../config';
import { keepRecordsOn, vent } from '../data';
import { getLogger } from '../log';
import { isSignedIn, session } from '../session';
import { loadLateDefinitions, syncWith, type SyncService } from '../shell';
import type { SiteCopy } from './site-copy';

/** What a screen asks for right after its first drawing should not share the line with SQLite. */
const breath = 500;

/** From now on pages and answers are read and changed on this device, and the server hears of it whenever it can. */
export function workOffline() {
  const service = new OnDemand();
  syncWith(service);
  vent.on('trigger:logout:after', () => service.close());
  return service;
}

/** All of the offline layer that is loaded with the app. The rest comes after the first screen, or when somebody needs it. */
class OnDemand implements SyncService {
  private site?: SiteCopy;
  private opening?: Promise<SiteCopy | undefined>;
  private closing?: Promise<void>;
  private hurry = () => {};

  get isRunning() {
    return !!this.site?.isRunning;
  }
  get mayBeCutOff() {
    return this.site?.mayBeCutOff;
  }

  start() {
    if (device.isNative) import('./log').then(({ captureConsole }) => captureConsole()).catch(reportError);
  }

  async open(firstScreen?: Promise<unknown>) {
    this.close();
    if (!isSignedIn()) return log().info("Can't open database yet because nobody is logged in");
    const [closing, whose] = [this.closing, { owner: session.user.id!, site: session.site }];
    const wanted = new Promise<void>(resolve => {
      this.hurry = resolve;
      void Promise.allSettled([firstScreen]).then(() => setTimeout(resolve, breath));
    });
    const opening = (this.opening = wanted
      .then(async () => {
        const [{ SiteCopy }] = await Promise.all([import('./site-copy'), loadLateDefinitions(), closing]);
        return SiteCopy.open(whose);
      })
      .catch(problem => void log().warn('The copy on the device could not be loaded', problem)));
    if (config.isSync)
      keepRecordsOn(
        opening.then(site => site?.copy),
        { hurry: this.hurry },
      );
    const site = await opening;
    if (opening === this.opening) this.site = site;
  }

  /** Also tables that were not open yet hold the former person's records. */
  close() {
    if (!this.opening) return;
    keepRecordsOn(undefined);
    this.abort();
    this.closing = this.opened()
      .then(site => site?.close())
      .catch(problem => log().error('The database could not be emptied', problem));
    this.site = this.opening = undefined;
  }

  abort() {
    this.site?.abort();
  }
  carryOn() {
    this.site?.carryOn();
  }

  async sync(...order: Parameters<SyncService['sync']>) {
    return (await (await this.opened())?.sync(...order)) ?? false;
  }
  async backgroundSync() {
    await (await this.opened())?.backgroundSync();
  }
  async resync() {
    await (await this.opened())?.resync();
  }
  async mayLogOut() {
    return (await (await this.opened())?.mayLogOut()) ?? true;
  }
  async supportView() {
    return (await this.opened())?.supportView();
  }

  private async opened() {
    this.hurry();
    return this.opening;
  }
}

const log = () => getLogger('VESKA.Database');
