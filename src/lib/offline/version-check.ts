import { config } from '../config';
import { Aborted, listOf, Refused } from '../data';
import { getLogger } from '../log';
import { logoutUser } from '../session';
import { features } from '../shell';
import { alert, isPageCovered, wouldLosePage } from '../views';

/** The check at the opening and the first pull follow each other at once, and taps on the sync button may too. */
const goodFor = 60_000;

/** Keeps an app from working with a server whose tables are newer than its own. */
export class VersionCheck {
  private asked?: { at: number; isTooOld: Promise<boolean> };
  private demand?: Promise<void>;

  /**
   * Throws `Aborted` when the app is too old. As soon as its person has finished what they are at, they are told and logged out.
   * What they have not sent stays.
   */
  async checkForUpdatesOrLogout() {
    if (!this.asked || performance.now() - this.asked.at > goodFor) this.asked = { at: performance.now(), isTooOld: this.check() };
    if (await this.asked.isTooOld) throw new Aborted();
  }

  private async check() {
    const isTooOld = await checkForUpdates().catch(problem => {
      this.asked = undefined;
      if (!(problem instanceof Refused)) throw problem;
      return false; // Without an answer the app goes on.
    });
    // Whoever stays to send their last chat messages is told again at the next check.
    if (isTooOld) void (this.demand ??= demandUpdate().finally(() => (this.demand = undefined)));
    return isTooOld;
  }
}

async function checkForUpdates() {
  const plugins = await listOf('Core.Plugin').fetch({}, { suppressSpinner: true });
  return features.some(({ name, modelVersion = 1 }) =>
    plugins.models.some(plugin => plugin.get('name') === name && Number(plugin.get('model_version')) > modelVersion),
  );
}

async function demandUpdate() {
  getLogger('VESKA.Database').info('App needs to be updated.');
  await untilNothingIsLost();
  const reason = `Sorry to interrupt, but there's been a critical update to ${config.appName} which requires you to update before continuing.`;
  await alert(`${reason}\nYou will now be logged out. Please login again after you've update.`, {
    title: 'Update Required',
    warning: true,
  });
  // A phone shows its own alerts in front of everything, also of a question that has come since.
  await untilNothingIsLost();
  await logoutUser({ evenWhileSyncing: true });
}

/** A call for help would go with the question that it answers, also while it is being sent, and what somebody is typing with its form. */
async function untilNothingIsLost() {
  while (isPageCovered() || wouldLosePage()) await new Promise(resolve => setTimeout(resolve, 1000));
}
