import { html } from 'lit-html';
import { TextField } from '../../controls';
import { recordOf } from '../../data';
import { alert, busy, debounced, View } from '../../views';
import { channelNamed } from '../groups';
import { isLeftBehind, owning, type Channel, type Participant } from '../records';

/** Makes a channel with its owner's membership, and then raises "trigger:channel:create" with it. */
export class ChannelCreateView extends View<{ model: Channel; channelLabel: string; owner: Participant }> {
  static override className = 'veska-chat-channel-create-dialog';

  private readonly nameField = new TextField({
    model: this.model,
    name: 'name',
    fieldId: 'ChatChannelCreateName',
    label: `${this.options.channelLabel} name`,
    placeholder: 'Alpha-numeric and hyphens',
    autoFocus: true,
    // The Enter that has opened the dialog is let go in this field.
    onKeyUp: debounced(this, 500, () => this.el.querySelector('input')!.value && this.isNamed()),
  });

  override template() {
    return html`
      <form class="veska-form" novalidate @submit=${this.onSubmit}>
        ${this.place('name', () => this.nameField)}
        <button class="button">Create</button>
      </form>`;
  }

  private async isNamed() {
    await this.nameField.settle();
    const isNamed = /^[a-zA-Z0-9-]+$/.test(this.model.text('name'));
    this.nameField.showError(isNamed ? undefined : 'Please use only letters, digits and hyphens.');
    return isNamed;
  }

  private onSubmit(event: SubmitEvent) {
    event.preventDefault();
    void busy(event, () => this.create());
  }

  /** After a failure the next try goes on with the saved channel, whose own name would otherwise refuse it. */
  private async create() {
    const channel = this.model;
    if (!(await this.isNamed())) return;
    const namesake = await channelNamed(channel.text('name'));
    if (namesake.id && namesake.id !== channel.id) {
      // The same, after the dialog was closed: opening the channel makes it theirs.
      const isOfSuchKind = namesake.get('type') === channel.get('type');
      if (isOfSuchKind && isLeftBehind(await namesake.fetch({ expand: ['participants'] })))
        return this.trigger('trigger:channel:create', namesake);
      return alert('A channel with this name already exists.', { warning: true });
    }
    if (channel.isChanged()) await channel.save();
    const values = { participant_id: this.options.owner.id, chat_channel_id: channel.id, is_active: 1, ...owning } as const;
    await recordOf('Core.ChatChannelParticipant', values).save();
    this.trigger('trigger:channel:create', channel);
  }
}
