/*
 * Shows where the offline copy stands towards the server, with a button to sync and a list of
 * refused changes. The view redraws when the copy reports a change or the device goes on or
 * offline, and each redraw works everything out anew from the copy, keeping no state of its own.
 * The button only puts a request on the bus, while dropping a refused change goes straight to the
 * copy once the person has confirmed.
 */
import refusedIcon from '@tabler/icons/outline/alert-triangle.svg?raw';
import doneIcon from '@tabler/icons/outline/cloud-check.svg?raw';
import unsentIcon from '@tabler/icons/outline/cloud-upload.svg?raw';
import runningIcon from '@tabler/icons/outline/refresh.svg?raw';
import offlineIcon from '@tabler/icons/outline/wifi-off.svg?raw';
import { html, nothing } from 'lit-html';
import { Aborted, blank, vent } from '../../data';
import { findEntity, textOf } from '../../entity';
import { isOnline } from '../../shell';
import { busy, confirm, icon, View } from '../../views';
import type { OfflineCopy } from '../offline-copy';
import { unsentText } from '../open-copy';
import type { Refusal } from '../push';

interface Look {
  when(copy: OfflineCopy): unknown;
  text: string;
  sign: string;
  look: string;
  /**
   * Left out, it disables the button, as happens while offline and during a running sync.
   */
  canSync?: true;
}

/**
 * An aborted sync does not count as failed. Its problem is still set, so it ends up under "Waiting
 * to sync", even when nothing is dirty.
 */
const hasFailed = ({ state: { problem } }: OfflineCopy) => problem && !(problem instanceof Aborted);

/**
 * The first row that matches wins, so the order is the priority: a copy with refused changes that
 * is syncing again shows "Syncing with server". The last row matches whatever the state is, which
 * is why `template` can rely on finding one.
 */
const looks: Look[] = [
  { when: () => !isOnline(), text: 'Offline', sign: offlineIcon, look: 'warn' },
  { when: copy => copy.isRunning, text: 'Syncing with server', sign: runningIcon, look: 'brand' },
  { when: ({ state }) => state.refused.length, text: 'Changes refused', sign: refusedIcon, look: 'bad', canSync: true },
  { when: hasFailed, text: 'The last sync failed', sign: refusedIcon, look: 'warn', canSync: true },
  { when: copy => copy.dirtyExists() || copy.state.problem, text: 'Waiting to sync', sign: unsentIcon, look: 'brand', canSync: true },
  { when: () => true, text: 'Up to date', sign: doneIcon, look: 'good', canSync: true },
];

/** How the copy stands towards the server, and what the server has refused. */
export class SyncStatus extends View<{ copy: OfflineCopy }> {
  static override tag = 'section';
  static override className = 'sync-state';

  override onShow() {
    this.listenTo(this.options.copy, 'change', this.redraw);
    this.listenTo(vent, 'trigger:app:onlineChanged', this.redraw);
  }

  override template() {
    const { copy } = this.options;
    const { text, sign, look, canSync } = looks.find(row => row.when(copy))!;
    // Worked out apart from the look, so that someone who is offline also sees what has yet to be
    // sent.
    const detail = copy.dirtyExists() ? `Not sent yet: ${unsentText(copy.state.unsent)}` : 'Nothing left to send';
    return html`
      <header data-look=${look}>
        ${icon(sign)}
        <p role="status"><strong>${text}</strong> <span>${detail}</span></p>
        <button type="button" class="button secondary small" ?disabled=${!canSync} @click=${this.sync}>Sync now</button>
      </header>
      ${copy.state.refused.length ? html`<ul>${copy.state.refused.map(refusal => this.refusal(refusal))}</ul>` : nothing}`;
  }

  private sync() {
    vent.trigger('trigger:app:sync');
  }

  private refusal(refusal: Refusal) {
    const { message, errors } = refusal.problem;
    return html`
      <li>
        <p><strong>${titleOf(refusal)}</strong> <span>${[message, ...Object.values(errors)].join(' ')}</span></p>
        <button type="button" class="button danger small" @click=${(event: Event) => busy(event, () => this.drop(refusal))}>Drop</button>
      </li>`;
  }

  private async drop(refusal: Refusal) {
    const isSure = await confirm('What you have changed here will be lost. Drop it?', { title: titleOf(refusal), warning: true });
    if (isSure) await this.options.copy.drop(refusal);
  }
}

/** By its name where it has one; else by when it was changed. */
function titleOf({ change: { name, record } }: Refusal) {
  const entity = findEntity(name)!;
  // With the label "Page" and the display text "Home" the title is `Page "Home"`. An entity
  // without a display field, or a record whose text is empty, gets the time of its last change
  // instead.
  const called = entity.display && blank.record(entity, record).text(entity.display);
  return called ? `${entity.label} "${called}"` : `${entity.label} of ${textOf({ kind: 'datetime', initial: null }, record.modified)}`;
}
