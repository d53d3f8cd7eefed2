import { action, Refused, send, type RequestOptions } from '../data';
import type { Id, Row } from '../entity';
import { base64ToBlob } from '../files';
import { hideSpinner, showSpinner, showStatus } from '../views';

interface Task {
  status?: string;
  /** The server decides its fields. */
  businessCard?: Row;
}

const pause = 500;
const mostQuestions = 120;
/** The states from which a task never goes on. */
const failed = ['ProcessingFailed', 'NotEnoughCredits', 'Deleted'];

const taskStatus = action<{ taskId: Id }, Task>({
  method: 'GET',
  path: '/feature/core/core/ocr/getTaskStatus/:taskId',
  suppressSpinner: true,
});

/** Reads business cards. The site's server speaks to the service that does it. */
export const OCR = {
  /** The service's account, for a host that wants it at hand. No request carries it, and no password is built in. */
  ApplicationName: 'Tallowfen',
  ApplicationPassword: '',
  ApiUrlRoot: '',

  Initialize(applicationName?: string, applicationPassword?: string) {
    OCR.ApplicationName = applicationName || OCR.ApplicationName;
    OCR.ApplicationPassword = applicationPassword || OCR.ApplicationPassword;
  },

  /** Resolves with the card, or rejects with `Refused`. A screen that may be left meanwhile gives its `signal`. */
  async ScanBusinessCard(img?: Blob | null, options?: Pick<RequestOptions, 'signal'>) {
    if (!img) throw failure('No image provided');
    showSpinner('Uploading business card');
    try {
      const body = new FormData();
      body.append('file', img);
      const task = await send<{ id?: Id } | null>('POST', '/feature/core/core/ocr/processBusinessCard', body, options);
      if (!task?.id || task.id === '0') throw failure('Failed to retreive TaskId from processBusinessCard API call.');
      showStatus('Performing OCR...');
      return (await OCR.WaitForCompletedTask(task.id, options)).businessCard;
    } finally {
      hideSpinner();
    }
  },

  async WaitForCompletedTask(taskId: Id, options?: Pick<RequestOptions, 'signal'>) {
    for (let asked = 0; asked < mostQuestions; asked++) {
      const task = await OCR.GetTaskStatus(taskId, options);
      if (task?.status === 'Completed') return task;
      if (failed.includes(String(task?.status))) throw failure('The card could not be read.');
      await new Promise(next => setTimeout(next, pause));
    }
    throw failure('Reading the card takes too long. Please try again.');
  },

  GetTaskStatus: (taskId: Id, options?: RequestOptions) => taskStatus({ taskId }, options),

  /** For a developer: scans a sample, and writes the outcome to the console. */
  async test() {
    const picture = base64ToBlob((await import('./sample')).sampleCard, 'image/tiff');
    console.log(picture);
    await OCR.ScanBusinessCard(picture).then(card => console.log('done', card), console.log);
  },
};

const failure = (message: string) => new Refused(422, { message });
