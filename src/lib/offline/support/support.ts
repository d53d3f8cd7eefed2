/*
 * Draws the content of the support dialog and carries out its two actions. An upload goes through
 * `uploadAll`, which calls the `upload` function from the options for one database after the other
 * and reports on a shared progress bar. A reset is only asked about here: after a yes an event
 * goes out on `vent`, and the work is left to its listeners. Without a copy the view gives the
 * reason for its absence in place of the sync status.
 */
import { html } from 'lit-html';
import { device } from '../../../platform/device';
import type { Transfer } from '../../../platform/http';
import { config } from '../../config';
import { Aborted, Refused, vent } from '../../data';
import {
  dialog,
  hideSpinner,
  hideStatus,
  progressBars,
  refreshProgressBars,
  showMessage,
  showSpinner,
  showStatus,
  View,
  type Dialog,
} from '../../views';
import type { SiteCopy } from '../site-copy';
import type { SiteDatabase } from '../site-database';
import './support.css';
import { SyncStatus } from './sync-status';
import { onlyOnDevice } from './upload';

interface SupportOptions {
  site: string;
  database?: SiteDatabase;
  upload: SiteCopy['uploadDatabase'];
  _dialog?: Dialog;
}

/** The content of the support dialog: how the sync stands, sending the database, and starting afresh. */
export class MobileAppSupport extends View<SupportOptions> {
  static override className = 'veska-support';
  private sendsLog = false;

  override template() {
    const { supportEmail, version, build } = config;
    const { copy, absence } = this.options.database ?? {};
    return html`
      <p>Questions, or something not working? Write to <a href="mailto:${supportEmail}">${supportEmail}</a>.</p>
      ${copy ? this.place('status', () => new SyncStatus({ copy })) : absence && html`<p class="sync-absence">${absence}</p>`}
      <section class="veska-mobile-upload-database">
        <h3>Send your data to support</h3>
        <p>${device.isNative ? 'If we ask for it, send us what this app keeps on your phone.' : onlyOnDevice}</p>
        <label class="tick" ?hidden=${!device.isNative}>
          <input type="checkbox" @change=${this.onLogTicked}> Send the log as well
        </label>
        <button type="button" class="button secondary" ?disabled=${!device.isNative} @click=${this.onUploadClicked}>Upload Database</button>
      </section>
      <section>
        <h3>Start afresh</h3>
        <p>Throws away what the app keeps here, and loads it again.</p>
        <button type="button" class="button danger" @click=${this.onResetClicked}>Reset Data</button>
      </section>
      <small class="veska-app-version">v${version} (${build})</small>`;
  }

  async onUploadClicked() {
    // `upload` is taken out of the options and called on its own, so it must not rely on `this`.
    const { site, upload, _dialog } = this.options;
    _dialog?.close();
    showSpinner();
    const uploads = [
      { name: site, failure: 'Failed to upload app database.' },
      ...(this.sendsLog ? [{ name: 'logs', failure: 'Failed to upload logs database.' }] : []),
    ];
    // Handles a failed or aborted upload itself, so the bar, spinner and status below are cleared
    // in these cases too.
    await uploadAll(uploads, upload);
    progressBars.delete('uploadDatabase');
    refreshProgressBars();
    hideSpinner();
    hideStatus();
  }

  async onResetClicked() {
    this.options._dialog?.close();
    const message = html`<span>Are you sure you want to reset your data and re-sync with the server?
      <strong>Any un-synced data will be lost.</strong></span>`;
    const answer = await dialog({ title: 'Reset Data', message, warning: true, buttons: ['No', 'Yes'] }).answer;
    // Answers count from 1, so 2 is "Yes". Any other outcome leaves the data alone.
    if (answer === 2) vent.trigger('trigger:app:resync');
  }

  private onLogTicked({ target }: { target: HTMLInputElement }) {
    this.sendsLog = target.checked;
  }
}

/** Sends databases one after the other, on one progress bar. */
async function uploadAll(uploads: readonly { name: string; failure: string }[], upload: SupportOptions['upload']) {
  const start = performance.now();
  let to: string | null = null;
  for (const [position, { name, failure }] of uploads.entries()) {
    const onProgress = ({ loaded, total }: Transfer) => {
      // Each database has an equal share of the bar, whatever its size: halfway through the second
      // of two it stands at 100 * (1 + 0.5) / 2 = 75.
      progressBars.set('uploadDatabase', (100 * (position + loaded / total)) / uploads.length);
      refreshProgressBars();
      showStatus(`Uploading at ${Math.round(loaded / 1024 / ((performance.now() - start) / 1000))} KB/s`);
    };
    try {
      to = await upload(name, undefined, onProgress);
    } catch (problem) {
      // An aborted upload ends without a message. Either way the remaining databases are not sent,
      // and no success is reported.
      if (!(problem instanceof Aborted)) showMessage('error', failureOf(problem) ?? failure);
      return;
    }
  }
  showMessage('success', `Successfully ${uploads.length > 1 ? 'sent' : 'uploaded'} database${to ? ` to ${to}` : ''}.`);
}

/**
 * A refusal with a status carries the server's own message; one without a status is reported as a
 * failed upload. Anything else goes to the console and gives undefined, so that the caller falls
 * back on the text for that database.
 */
function failureOf(problem: unknown): string | undefined {
  if (problem instanceof Refused) return problem.status ? problem.answer.message : `Upload failed: ${problem.message}`;
  console.error(problem);
}
