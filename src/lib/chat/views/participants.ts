/*
 * Shows who is in a channel and offers, through menus, what the current participant may do with
 * them and with the channel. The offers follow from flags on the membership records, read when a
 * menu opens. Kicking, leaving, granting or revoking admin, starring and muting are the same step
 * underneath: new flags for one membership, sent through change to the chat. The view's own redraw
 * is tied to the participant collection's events, not to the menu actions.
 */
import muted from '@tabler/icons/outline/bell-off.svg?raw';
import leave from '@tabler/icons/outline/door-exit.svg?raw';
import bubble from '@tabler/icons/outline/message-circle.svg?raw';
import shield from '@tabler/icons/outline/shield.svg?raw';
import star from '@tabler/icons/outline/star.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import kick from '@tabler/icons/outline/user-minus.svg?raw';
import invite from '@tabler/icons/outline/user-plus.svg?raw';
import { html, nothing } from 'lit-html';
import { compareIds } from '../../entity';
import { confirm, View } from '../../views';
import {
  displayNameOf,
  holds,
  isPerson,
  membershipOf,
  menuTitleOf,
  participantsOf,
  tagOf,
  type Membership,
  type Participant,
} from '../records';
import type { InConversation } from './conversation';
import { chatAvatar, classes, menuButton, openMenu } from './parts';

/**
 * Taken from the signature of update, so the flags used here stay in step with what a membership
 * accepts.
 */
type Flags = Parameters<Membership['update']>[0];

/** The faces of a channel's members, each with a menu, and the channel's own menu. */
export class ChatMessagesParticipantsView extends View<InConversation> {
  static override className = 'veska-chat-messages-participants';

  override template() {
    // Being in the collection is not enough: a kick or a departure sets is_active to 0, and such a
    // person gets no face.
    const members = participantsOf(this.channel).models.filter(person => holds(this.membershipOf(person), 'is_active'));
    return html`
      <div>${members.map(person => this.face(person))}</div>
      ${holds(this.own, 'is_active') ? menuButton('Channel menu', this.openChannelMenu) : nothing}`;
  }

  override onShow() {
    this.listenTo(participantsOf(this.channel), 'sync update', this.redraw);
  }

  private get channel() {
    return this.options.conversation.channel;
  }
  private get own() {
    return this.membershipOf(this.options.chat.currentParticipant);
  }
  private membershipOf({ id }: Participant) {
    return membershipOf(this.channel, id);
  }

  private face(person: Participant) {
    const membership = this.membershipOf(person);
    const [isOwner, isAdmin] = [holds(membership, 'is_owner'), holds(membership, 'is_admin')];
    // Owner goes before admin: somebody with both flags is titled "(Owner)", though the element
    // gets both classes.
    const title = tagOf(person) + (isOwner ? ' (Owner)' : isAdmin ? ' (Admin)' : '');
    const looks = classes({ 'veska-chat-messages-participant': true, 'channel-owner': isOwner, 'channel-admin': isAdmin });
    const content = html`${chatAvatar(person, 'small')}${this.options.chat.options.showName ? html`<span>${displayNameOf(person)}</span>` : nothing}`;
    const open = (event: Event) => this.openPersonMenu(event, person);
    // One's own face is a plain image without a menu, so nobody can message or kick themselves
    // from here. Leaving is found in the channel menu.
    return compareIds(person.id, this.options.chat.currentParticipant.id)
      ? html`<span class=${looks} role="img" title=${title} data-name=${tagOf(person)}>${content}</span>`
      : html`<button type="button" class=${looks} title=${title} data-name=${tagOf(person)} aria-haspopup="menu"
          @click=${open} @contextmenu=${open}>${content}</button>`;
  }

  private openPersonMenu(event: Event, person: Participant) {
    const name = tagOf(person);
    // The assertion rests on the template, which draws faces for people whose membership is
    // active.
    const theirs = this.membershipOf(person)!;
    const isOwner = holds(this.own, 'is_owner');
    // Builds the callback for an entry; the question comes when the entry is picked, and a refusal
    // leaves the flags alone. The warning is set for what takes something away, a kick or a
    // revoked role, and not for making an admin.
    const asking = (what: string, flags: Flags, warning: boolean) => async () =>
      (await confirm(`Are you sure you want to ${what}?`, { warning })) && this.change(theirs, flags);
    // Kick depends on the current participant's is_admin, the admin entry on their is_owner; the
    // two flags are read separately. The admin entry is either "Revoke Admin" or "Make Admin",
    // depending on what the other person holds now.
    openMenu(event, menuTitleOf(person), [
      { picture: bubble, label: 'Message', run: () => this.options.chat.fetchMessages(person) },
      {
        picture: kick,
        label: 'Kick',
        when: holds(this.own, 'is_admin'),
        run: asking(`kick ${name} from this channel`, { is_active: 0 }, true),
      },
      holds(theirs, 'is_admin')
        ? {
            picture: shield,
            label: 'Revoke Admin',
            when: isOwner,
            run: asking(`revoke admin permissions of ${name} for this channel`, { is_admin: 0 }, true),
          }
        : {
            picture: shield,
            label: 'Make Admin',
            when: isOwner,
            run: asking(`make ${name} an admin of this channel`, { is_admin: 1 }, false),
          },
    ]);
  }

  private openChannelMenu(event: Event) {
    // The button for this menu is drawn just while the own membership is active, hence the
    // assertion.
    const own = this.own!;
    const [isStarred, isMuted] = [holds(own, 'is_starred'), holds(own, 'is_muted')];
    // In a public channel a plain member may invite too; in other types it takes an admin.
    const mayInvite = holds(own, 'is_admin') || this.channel.get('type') === 'public';
    // An owner is offered "Delete channel" in the place of "Leave channel", so the two do not
    // appear together.
    openMenu(event, `#${tagOf(this.channel)}`, [
      {
        picture: star,
        label: isStarred ? 'Unstar channel' : 'Star channel',
        // Label and new value come from the same reading: a starred channel offers "Unstar
        // channel" and sends 0, even if the flag changes while the menu is open.
        run: () => this.change(own, { is_starred: isStarred ? 0 : 1 }),
      },
      { picture: muted, label: isMuted ? 'Unmute channel' : 'Mute channel', run: () => this.change(own, { is_muted: isMuted ? 0 : 1 }) },
      { picture: invite, label: 'Invite to channel', when: mayInvite, run: () => this.invite() },
      holds(own, 'is_owner')
        ? { picture: trash, label: 'Delete channel', run: () => this.deleteChannel() }
        : { picture: leave, label: 'Leave channel', run: () => this.leave(own) },
    ]);
  }

  private change(membership: Membership, flags: Flags) {
    return this.options.chat.changeMembership(this.channel, membership, flags);
  }

  private invite() {
    const { chat } = this.options;
    // The callback checks what was found, because addParticipant needs a person here; a channel
    // among the results is passed over without a change.
    chat.universalSearch('', async found => isPerson(found) && chat.addParticipant(this.channel, found), 'participants');
  }

  private async leave(own: Membership) {
    // The same flag change as a kick, but on the own membership.
    if (await confirm('Are you sure you want to leave this channel?', { warning: true })) await this.change(own, { is_active: 0 });
  }

  private async deleteChannel() {
    // Goes to the chat directly and not through change, as it concerns the channel and not one
    // membership.
    if (await confirm('Are you sure you want to delete this channel?', { warning: true }))
      await this.options.chat.deleteChannel(this.channel);
  }
}
