import { html } from 'lit-html';
import { pagedListOf, type RecordOf } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { addressToOpen } from '../../../lib/views';
import { TodoTable } from '../../dashboards/todo-table';

const longestLink = 35;

export default screens({ routes: { '': setupTodos } });

function setupTodos() {
  return new TodoTable<RecordOf<'Core.SetupTodo'>>({
    collection: pagedListOf('Core.SetupTodo'),
    legend: "Setup Todo's",
    columns: { Name: 'name', Message: 'setup_message', Url: todo => linkTo(todo.text('url')) },
    buttonClass: 'veska-core-setup-todo-mark-complete',
    saved: 'Setup todo has been successfully saved',
  });
}

/**
 * Only the visible text is cut: 50 characters become the first 35 and three dots, while the link
 * keeps the whole address. Without an address to open, the text stands alone.
 */
function linkTo(url: string) {
  const text = url.length > longestLink ? `${url.slice(0, longestLink)}...` : url;
  const address = addressToOpen(url);
  return address ? html`<a href=${address}>${text}</a>` : text;
}
