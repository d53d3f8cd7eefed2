import { Emitter, type AnyRecord } from '../../lib/data';

/** A post or an event that has reached the phone as a push notification. */
export interface NotificationEntry {
  type: string;
  subType: string;
  id: string;
  title: string;
  content: string;
  timestamp: Date;
  /** The post or event. */
  record?: AnyRecord;
  /** Takes its present words, and answers whether it is still published. */
  follow?(): boolean;
}

/** It says "update" after every change. */
export class NotificationList extends Emitter {
  entries: readonly NotificationEntry[] = [];

  get length() {
    return this.entries.length;
  }

  add(entry: NotificationEntry) {
    this.reset([...this.entries, entry]);
  }
  remove(entry: NotificationEntry) {
    this.reset(this.entries.filter(other => other !== entry));
  }

  reset(entries: readonly NotificationEntry[] = []) {
    this.entries = entries;
    this.trigger('update', this);
  }
}
