import { baseOf, behave, type AnyRecord } from '../../lib/data';
import { isOn, momentOf } from '../../lib/entity';
import { shared } from '../state/shared';
import { mayEdit } from './authorship';

/** The first of these has written it. A member of the firm's staff may only have been linked with it, and so comes last. */
const authorKeys = ['property_manager_id', 'corporate_manager_id', 'team_member_id', 'pelbrook_staff_id'] as const;

export class Post extends baseOf('Corvanta.Post') {
  /** Empty unless the creator was expanded. */
  get author() {
    const key = authorKeys.find(key => this.get(key));
    return (key && this.related(key)?.displayText) ?? '';
  }

  /** Where the present moment lies in its schedule, if it has one. */
  scheduleAt(now = new Date()): 'ahead' | 'running' | 'over' | undefined {
    if (!isOn(this.get('is_scheduled'))) return;
    if (Number(momentOf(this.get('schedule_date'))) > +now) return 'ahead';
    return Number(momentOf(this.get('end_date'))) <= +now ? 'over' : 'running';
  }

  /** Its time has come, too. */
  get isPublished() {
    return isOn(this.get('is_published')) && this.scheduleAt() !== 'ahead';
  }

  /** When it goes out, or went. "Fire alarm test at 10:00" means this day. A schedule may begin after the last change. */
  get dateOut() {
    const [start, changed] = [isOn(this.get('is_scheduled')) && this.get('schedule_date'), this.get('modified') ?? ''];
    return start && start > changed ? start : changed;
  }

  /** The firm's staff are named by the server, if at all: what names nobody may be their own. */
  canBeEdited(user: AnyRecord | null | undefined = shared?.currentUser) {
    const isUnsigned = !authorKeys.some(key => this.get(key));
    return mayEdit(user, this) || (isUnsigned && user?.entity.entityName === 'PelbrookStaff');
  }

  /** The server answers these two with the day first, and wants them back with the year first. */
  override toJSON() {
    const sent = super.toJSON();
    for (const key of ['schedule_date', 'end_date'] as const) {
      if (sent[key]) sent[key] = /^\d{4}-/.test(this.attributes[key]) ? this.attributes[key] : this.get(key);
    }
    return sent;
  }
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.Post': Post;
  }
}
behave('Corvanta.Post', Post);
