import { baseOf, behave, type AnyRecord } from '../../lib/data';
import { mayEdit } from './authorship';

const creators = ['property_manager_id', 'corporate_manager_id', 'team_member_id', 'pelbrook_staff_id'] as const;

export class Post extends baseOf('Corvanta.Post') {
  /** Empty unless the creator was expanded. */
  get author() {
    const creator = creators.find(key => this.get(key));
    return (creator && this.related(creator)?.displayText) ?? '';
  }

  canBeEdited(user: AnyRecord | null | undefined) {
    return mayEdit(user, this);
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
