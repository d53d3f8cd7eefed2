import { config } from '../config';
import { isMissing, isOutOfDate, isUnanswered, localStore, patient, vent, type Refused } from '../data';
import { generateUuid, timestampOf } from '../entity';
import { isOnline, setUpgrade } from '../shell';
import { confirm } from '../views';
import type { Answer, Submission } from './versions';

declare module '../data/bus' {
  interface BusEvents {
    'change:network:status': [isOnline: boolean, message: string];
  }
}

export interface Saved {
  on: 'server' | 'device';
  /** What the server said when it turned an app away as out of date. */
  refusal?: string;
}

/**
 * Saves a submission as finished, with these of its answers: on the server, or on the device where the server cannot take it now.
 * Returns which of the two has it. After a failure it is as unfinished and as full as before, so that no later Next hands in half a document.
 */
export async function saveFinished(submission: Submission, answers: readonly Answer[]): Promise<Saved> {
  const finished = submission.get('finished');
  const list = submission.related('submission_datas')!;
  const all = list.models;
  submission.set({ finished: 1, created: submission.get('created') || timestampOf() });
  list.set(answers);
  try {
    return await (config.isApp && !isOnline() ? saveOnDevice(submission) : saveOnServer(submission));
  } catch (problem) {
    submission.set({ finished });
    list.set(all);
    throw problem;
  }
}

const deleted = 'Somebody has deleted this submission meanwhile. Do you want to save your answers as a new one?';

async function saveOnServer(submission: Submission): Promise<Saved> {
  try {
    // A line may hang for ten minutes. Closed meanwhile, the app would lose the answers, so a device takes them before.
    const patience = (await localStore()) ? patient() : {};
    await Object.assign(submission, { remote: true }).save({}, { params: { expand: 'all' }, ...patience });
    return { on: submission.attributes.dirty ? 'device' : 'server' }; // It waits behind changes that have not been sent yet.
  } catch (problem) {
    if (submission.id && isMissing(problem)) {
      if (await confirm(deleted)) return saveOnServer(madeNew(submission));
      throw problem;
    }
    if (isOutOfDate(problem)) setUpgrade();
    if (!(isOutOfDate(problem) || isUnanswered(problem)) || !(await localStore())) throw problem;
    const { status, message } = problem as Refused;
    if (isOutOfDate(problem)) return { ...(await saveOnDevice(submission)), refusal: message };
    const reason = status ? message : 'An unknown error has occurred';
    vent.trigger('change:network:status', false, `${reason}. Saving locally`);
    return saveOnDevice(submission);
  }
}

function madeNew(submission: Submission) {
  for (const answer of submission.related('submission_datas')!) answer.set({ id: null, submission_id: null }, { fromServer: true });
  submission.set({ id: null }, { fromServer: true }).attributes.cid = generateUuid();
  return submission;
}

/** Leaves the submission to the next sync, which sends it under the same `cid`. */
async function saveOnDevice(submission: Submission): Promise<Saved> {
  await Object.assign(submission, { remote: false }).save();
  return { on: 'device' };
}
