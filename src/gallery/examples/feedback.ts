/*
 * Shows messages, waiting states, dialogs and the placeholders for empty, failed and loading
 * content. Things that appear only on demand sit behind buttons, and the placeholders are drawn
 * directly. Nothing is saved or removed: timers stand in for the work, and the answers to the
 * dialogs are not used.
 */
import calendar from '@tabler/icons/outline/calendar-event.svg?raw';
import { html } from 'lit-html';
import {
  alert,
  busy,
  confirm,
  dialog,
  emptyState,
  failedState,
  hideSpinner,
  LightboxRegion,
  loadingState,
  progressBars,
  refreshProgressBars,
  showMessage,
  showSpinner,
  View,
} from '../../lib/views';
import { group } from '../example';

const wait = (ms: number) => new Promise(done => setTimeout(done, ms));

/**
 * Makes one button per entry, in the order given. The handler receives the click event, which
 * `busy` needs as its first argument.
 */
const buttons = (presses: { [label: string]: (event: Event) => unknown }) => html`
  <div class="button-group">${Object.entries(presses).map(
    ([label, press]) => html`
    <button type="button" class="button secondary" @click=${press}>${label}</button>`,
  )}
  </div>`;

/**
 * Content for both lightbox examples. Cancel closes the lightbox, while Accept only shows a
 * message and leaves it open.
 */
export class HouseRules extends View {
  static override className = 'stack';

  override template() {
    return html`
      <p>Quiet hours begin at ten. Guests sign in at the front desk, and nobody takes glass onto the terrace.</p>
      <footer class="form-actions">
        <button type="button" class="button" @click=${() => showMessage('success', 'The rules have been accepted.')}>Accept</button>
        <button type="button" class="button quiet" @click=${LightboxRegion.close}>Cancel</button>
      </footer>`;
  }
}

/**
 * Runs from 0 to 100 in steps of 5, which makes 21 rounds of 150 ms or a little over three
 * seconds. Each change to `progressBars` is followed by a refresh to bring it on screen. At the
 * end the entry is deleted, so that no full bar is left for the next spinner.
 */
async function upload() {
  showSpinner('Saving Document');
  for (let percent = 0; percent <= 100; percent += 5) {
    progressBars.set('upload', percent);
    refreshProgressBars();
    await wait(150);
  }
  progressBars.delete('upload');
  refreshProgressBars();
  hideSpinner();
}

export const messages = group({
  title: 'Messages and waiting',
  note: 'showMessage, busy, showSpinner, progressBars',
  examples: {
    'the four kinds': () =>
      buttons({
        Success: () => showMessage('success', 'The university has been saved.'),
        Alert: () => showMessage('alert', 'Sorry, syncing is unavailable while offline!'),
        Error: () => showMessage('error', 'An unknown error has occurred.'),
        Message: () => showMessage('message', 'Quiet hours begin at ten.\nSleep well.'),
      }),
    busy: () =>
      buttons({
        // `busy` gets a function that returns a promise, so it can follow the work to its end. The
        // next button's promise rejects after the same 1.5 seconds, to show a failure.
        Save: event => busy(event, () => wait(1500)),
        'Save and fail': event => busy(event, () => wait(1500).then(() => Promise.reject(new Error('Only an example')))),
        Upload: event => busy(event, upload),
      }),
  },
});

export const dialogs = group({
  title: 'Dialogs',
  note: 'confirm, alert, dialog, LightboxRegion',
  examples: {
    questions: () =>
      buttons({
        Remove: () =>
          confirm('If Yes, the event will be permanently removed', { title: 'Do you want to remove this event?', warning: true }),
        Notice: () => alert('Curfew starts in 30 minutes.\nSee you at the front door.', { title: 'Time to head home' }),
        Reset: () =>
          dialog({ title: 'Reset status', message: 'Leila will be shown as Ok.', buttons: ['Cancel', 'Reset status'], showClose: true }),
      }),
    lightbox: () =>
      buttons({
        'House rules': () => LightboxRegion.show(new HouseRules({}), { title: 'House rules', width: '34rem' }),
        'Whole screen': () => {
          // One listener serves both events, so closing and saving alike end in
          // `LightboxRegion.close`. The view has to exist first, as `show` receives it with the
          // listener attached.
          const rules = new HouseRules({}).on('trigger:onModalClosed trigger:onModalSaved', LightboxRegion.close);
          LightboxRegion.show(rules, { modal: true, title: 'House rules', closeImage: true, saveImage: true });
        },
      }),
  },
});

export const nothingThere = group({
  title: 'Nothing there',
  note: 'emptyState, failedState',
  examples: {
    empty: () => emptyState({ picture: calendar, text: 'There are no available events at the moment. Please check back later.' }),
    // Back really leaves for the previous page in the browser's history, while the retry only
    // shows a message.
    failed: () => failedState({ retry: () => showMessage('message', 'Trying again'), back: () => history.back() }),
  },
});

export const nothingYet = group({
  title: 'Nothing yet',
  note: 'loadingState',
  examples: {
    cards: () => loadingState('cards'),
    lines: () => loadingState('lines'),
    card: () => loadingState('card'),
    rows: () => loadingState('rows'),
  },
});
