import { html } from 'lit-html';
import { appSettings } from '../../../lib/config';
import { pagedListOf, serverAddress, type RecordOf } from '../../../lib/data';
import { formatDate } from '../../../lib/dates';
import { choiceOf } from '../../../lib/entity';
import { screens, siteSettings } from '../../../lib/shell';
import { addressToOpen } from '../../../lib/views';
import { TodoTable } from '../../dashboards/todo-table';

type Message = RecordOf<'Core.SocialTodoMessage'>;

export default screens({ needs: { siteSettings }, routes: { '': socialTodos } });

function socialTodos() {
  return new TodoTable<Message>({
    collection: pagedListOf('Core.SocialTodoMessage'),
    legend: "Social Todo's",
    columns: { Network: network, Message: 'social_message', Date: message => formatDate(message.get('published'), 'MMM Do YYYY HH:mm') },
    buttonClass: 'veska-core-social-todo-mark-complete',
    saved: 'Social todo has been successfully saved',
  });
}

/** The network's icon, which leads to the site's own page there if the settings name one. */
function network(message: Message) {
  // An option named Example gives the key example, and with it the picture example_50.png and the
  // setting example_page. A value that matches no choice becomes Unknown, with the picture
  // unknown_50.png.
  const name = choiceOf(message.entity.fields.social_network!, message.get('social_network'))?.option ?? 'Unknown';
  const key = name.toLowerCase();
  const source = serverAddress(`/img/social/${key}_50.png`);
  const page = addressToOpen(appSettings.social?.[`${key}_page`]);
  const picture = html`<img class="veska-core-social-todo-network-icon" src=${source} alt=${name} title=${name}>`;
  // With no address to open, the icon is shown without a link.
  return page ? html`<a href=${page}>${picture}</a>` : picture;
}
