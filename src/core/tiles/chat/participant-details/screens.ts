/*
 * Shows the signed-in member's chat profile as a form that saves itself. The route fetches the
 * participant together with its member and falls back to a text where there is none. A control's
 * `written` event reaches the form, which waits a moment for further changes and then saves the
 * participant once. The view holds the page from the start and lets go only when a save leaves
 * nothing changed.
 */
import { html } from 'lit-html';
import { fieldIdOf, fieldView, type FieldSettings } from '../../../../lib/controls';
import { recordOf, type AnyRecord, type RecordOf } from '../../../../lib/data';
import { refreshMember, session } from '../../../../lib/session';
import { screens } from '../../../../lib/shell';
import { EmptyView, holdWork, reportFailure, settleWork, View, whileSaving } from '../../../../lib/views';
import './details.css';

const layoutId = 'CoreChatParticipantDetails';

const named = (label: string, tooltip = ''): FieldSettings => ({ label, placeholder: label, tooltip });
const switched = (label: string, effect: string): FieldSettings => ({ control: 'Switch', label, tooltip: `When enabled, ${effect}.` });
/**
 * For 'mention' the label is "Notify on mention" and the tooltip "When enabled, you will be
 * notified when someone mentions your name." The full stop is added by `switched`, so the texts
 * carry none.
 */
const notice = (label: string, when: string) => switched(`Notify on ${label}`, `you will be notified when ${when}`);

const names = { firstname: named('First name'), lastname: named('Last name') };
const profile = {
  screen_name: named('Screen Name', 'Your screen name is visible by other users. It is also used as your "mention" tag.'),
  show_name: { ...switched('Show real name', 'your real name will be displayed rather than your screen name'), fieldId: layoutId },
};
const notifications = {
  notify_mentions: notice('mention', 'someone mentions your name'),
  notify_direct: notice('direct message', 'someone messages you directly'),
  notify_private: notice('private channel message', 'a message is received in any private channels you are a member of'),
  notify_public: notice('public channel message', 'a message is received in any public channels you are a member of'),
};

/** Saves each change by itself, and takes the next one meanwhile. It listens to its controls, not to the record, so the server's answer starts no further save. */
class ChatParticipantDetailsView extends View<{ participant: RecordOf<'Core.ChatParticipant'> }> {
  static override className = 'card veska-chat-participant-details';
  /**
   * The number of the latest change, by which a waiting save sees whether it has been overtaken.
   */
  private changes = 0;

  override template() {
    const { participant } = this.options;
    // Without a related member the name fields are left out, and a save refreshes no session.
    const member = participant.related('member_id');
    return html`
      <div class="veska-form" data-while-saving @written=${this.saveSoon}>
        <h2>Profile</h2>
        ${member && this.fields(member, names)}${this.fields(participant, profile)}
        <h2>Notifications</h2>
        ${this.fields(participant, notifications)}
      </div>`;
  }

  override onShow() {
    holdWork(this.el); // Whoever leaves the page at once would cut the save off.
  }

  /**
   * The settings are spread last, so a `fieldId` of their own, as `show_name` has, wins over the
   * derived one. The names serve as keys for `place` and have to differ across the three groups.
   */
  private fields(record: AnyRecord, fields: { [name: string]: FieldSettings }) {
    return Object.entries(fields).map(([name, settings]) =>
      this.place(name, () => fieldView(record, name, { fieldId: fieldIdOf(layoutId, name), ...settings })),
    );
  }

  /** Changes that come together are saved together. */
  private saveSoon() {
    // Two changes 4 ms apart get the numbers 1 and 2. When the first pause ends the count is
    // already 2, so only the second one saves.
    const change = ++this.changes;
    const pause = new Promise(resolve => setTimeout(resolve, 10));
    const save = pause.then(() => (change === this.changes ? this.save() : undefined));
    whileSaving(this.el, save).catch(reportFailure);
  }

  private async save() {
    const { participant } = this.options;
    // An invalid record is not sent, and the hold on the page stays because `settleWork` is not
    // reached.
    if (!participant.isValid()) return;
    // Has to be read before the save, after which the member may no longer count as changed.
    const isRenamed = participant.related('member_id')?.isChanged();
    if (participant.isChanged()) await participant.save();
    // Asked again after the wait: a change made during the save leaves the record changed, and the
    // page stays held until that one is saved too.
    if (!participant.isChanged()) settleWork(this.el);
    if (isRenamed) await refreshMember(); // Other parts of the page call the person by the session's member.
  }
}

export default screens({
  title: 'Chat profile',
  needs: {
    // The participant has an id of its own, so it is looked up by the member's. Without `expand`
    // the view would have no member to take the names from.
    participant: () => recordOf('Core.ChatParticipant').fetch({ where: { member_id: session.member.id }, expand: ['member_id'] }),
  },
  routes: {
    '': ({ participant }) =>
      participant.id
        ? new ChatParticipantDetailsView({ participant })
        : new EmptyView({ text: 'You have no chat profile yet. It is made when you first open the chat.' }),
  },
});
