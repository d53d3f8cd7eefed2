/*
 * Turns request events from the bus into what a person sees. An activity with a spinner stays in a
 * set until its end, which so knows whether there is one to take back; transfer bars are kept
 * apart, under the same activity as key.
 */
import type { Transfer } from '../../../platform/http';
import { deviceStorage } from '../../../platform/storages';
import { config } from '../../config';
import { vent, type Activity } from '../../data';
import { showMessage } from './messages';
import { hideSpinner, progressBars, refreshProgressBars, showSpinner, showStatus } from './spinner';

const running = new Set<Activity>();

/** Called once, at the start: from then on requests show as spinner, status line and transfer bars. */
export function showRequests() {
  vent.on('trigger:request:start', start);
  vent.on('trigger:request:progress', showProgress);
  vent.on('trigger:request:end', end);
  vent.on('trigger:request:upgrade', askForUpgrade);
}

function start(activity: Activity) {
  if (!activity.hasSpinner) return;
  running.add(activity);
  showSpinner(config.isApp ? activity.status : undefined);
}

function showProgress(activity: Activity, { direction, loaded, total }: Transfer) {
  const worthShowing = direction === 'upload' ? config.showXhrUploadProgress : config.showXhrDownloadProgress;
  // A limit left undefined shows no bar; otherwise the total must exceed it. With a limit of 1000,
  // 500 of 2000 loaded gives 25.
  if (worthShowing === undefined || total <= worthShowing) return;
  progressBars.set(activity, (100 * loaded) / total);
  refreshProgressBars();
}

function end(activity: Activity) {
  if (progressBars.delete(activity)) refreshProgressBars();
  // An activity without a spinner never entered the set, and hiding here would lower the count for
  // others still running.
  if (!running.delete(activity)) return;
  // The line must not go on naming what is over while something else still runs.
  if (config.isApp && activity.status && running.size) showStatus([...running].findLast(other => other.status)?.status ?? '');
  hideSpinner();
}

function askForUpgrade() {
  if (!config.isApp || deviceStorage.getItem('upgrade_notified')) return;
  deviceStorage.setItem('upgrade_notified', '1');
  showMessage('error', 'Please upgrade your app as soon as possible!');
}
