import { Emitter } from '../../lib/data';

/** A post or an event that has reached the phone as a push notification. */
export interface NotificationEntry {
  type: string;
  subType: string;
  id: string;
  title: string;
  content: string;
  timestamp: Date;
  /** Asks for the post or event again and takes its words. Answers whether it is still published. */
  readAgain?(): Promise<boolean>;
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
