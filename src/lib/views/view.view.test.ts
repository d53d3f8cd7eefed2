/*
 * Shows views in a real page and checks how long they and their parts last: rows that follow their
 * records, a widget that goes with its view, and listeners that end when a view is destroyed.
 * `Card` serves as the row in the list cases, and `names` reads the rows back in the order of the
 * document. Two further cases check what rich text and addresses may bring into a page.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../entities';
import { people } from '../../gallery/people';
import { show } from '../../gallery/testing';
import type { AnyRecord } from '../data';
import { CollectionView, EmptyView, Region, richText, safeAddress, View, Widget } from '.';

/**
 * What is typed stays in the input and never reaches the record. Text that survives a redraw
 * therefore proves that the same element was kept.
 */
class Card extends View<{ model: AnyRecord }> {
  override template() {
    // The method is passed without binding, and still runs with the view as `this`: the list test
    // receives the record's id from it.
    return html`<input aria-label=${this.model.text('firstname')} @input=${this.greet}>`;
  }
  private greet() {
    this.trigger('greeted', this.model.id);
  }
}

const names = (view: View<object>) => [...view.el.querySelectorAll('input')].map(input => input.ariaLabel);

test('a list moves its views with their records, keeps what is typed, and tells who raised an event', async () => {
  const collection = people(3);
  const list = show(() => new CollectionView({ collection, childView: model => new Card({ model }) }));
  const heard = vi.fn();
  list.on('childview:greeted', heard);
  await page.getByLabelText('Leila').fill('half typed');
  // Record 1 goes, 3 moves to the front, and the id '2', though a text, finds the record with the
  // number 2. A row built anew would lose the typed text and the focus.
  collection.set([{ id: 3 }, { id: '2', firstname: 'Lee' }]);
  await expect.poll(() => names(list)).toEqual(['Noah', 'Lee']);
  await expect.element(page.getByLabelText('Lee')).toHaveValue('half typed');
  await expect.element(page.getByLabelText('Lee')).toHaveFocus();
  // The list puts "childview:" before the event's name, and the view that raised it before the
  // event's own arguments.
  expect(heard).toHaveBeenCalledWith(list.viewOf(collection.get(2)!), 2);
  expect({ ...list.viewOf(collection.get(3)!)!.el.dataset }).toMatchObject({ modelId: '3', modelEntity: 'Member', modelPlugin: 'Core' });
});

test('a list follows its filter, and says so when nothing passes', async () => {
  const collection = people(2);
  const list = show(
    () =>
      new CollectionView({
        collection,
        childView: model => new Card({ model }),
        filter: person => person.id === 1 && !!person.get('active'),
        emptyView: () => new EmptyView({}),
      }),
  );
  expect(names(list)).toEqual(['Ava']);
  // The collection keeps both records. A changed field is enough for the filter to be applied
  // again.
  collection.get(1)!.set({ active: 0 });
  await expect.element(page.getByText('There are no results')).toBeVisible();
});

test('a row that goes may take along a list in which somebody works', async () => {
  const [teams, members] = [people(2), people(1)];
  // Both rows list the same single member, so two inputs labelled Ava stand here until one row
  // goes.
  const cards = () => new CollectionView({ collection: members, childView: model => new Card({ model }) });
  const list = show(() => new CollectionView({ collection: teams, childView: cards }));
  // The focus is inside the row about to be removed, so the removal also takes the active element
  // off the page.
  list.el.querySelector('input')!.focus();
  teams.remove(teams.at(0)!);
  list.render();
  expect(names(list)).toEqual(['Ava']);
});

test('a view that has gone neither draws nor listens', async () => {
  const model = people(1).at(0)!;
  const card = new Card({ model });
  const region = new Region();
  region.show(card);
  // Taken while the card is still shown; the region destroys it when the next view comes.
  const { signal } = card;
  region.show(new EmptyView({}));
  model.set({ firstname: 'Eve' });
  // Even a direct call draws nothing: the detached element still says Ava after the record became
  // Eve.
  card.render();
  expect([signal.aborted, names(card), region.el.contains(card.el)]).toEqual([true, ['Ava'], false]);
});

test('a package that could not be loaded is tried again with the newest value, and let go of with its view', async () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  const destroy = vi.fn();
  // The first start fails and the second gives a handle, whose `destroy` has to be called when the
  // note goes.
  const start = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ destroy });
  const editor = new Widget<string>('old', start);
  class Note extends View {
    override template() {
      return this.place('editor', () => editor);
    }
  }
  const note = show(() => new Note({}));
  // The widget holds on to this value, so the second try starts with "new" and not with the one it
  // was made with.
  editor.show('new');
  await page.getByRole('button', { name: 'Try again' }).click();
  note.destroy();
  expect(start.mock.calls.map(([, value]) => value)).toEqual(['old', 'new']);
  // Polled, since the note is destroyed right after the press, when the second start may not have
  // ended yet.
  await expect.poll(() => destroy).toHaveBeenCalledOnce();
});

test('rich text keeps its formatting and loses all that could run or ask', async () => {
  const { el } = show(() =>
    richText('<b onclick="x()">Hi</b><script>x()</script><a href="javascript:x()">me</a><form><input></form><style>*{}</style>'),
  );
  await expect.element(page.getByText('Hi')).toBeVisible();
  // Script, style and form go with their content, while the link stays and loses only its address.
  // The comments taken out here are lit-html's own markers.
  expect(el.querySelector('.prose')!.innerHTML.replace(/<!--.*?-->/g, '')).toBe('<b>Hi</b><a>me</a>');
});

// Upper case and a missing scheme are accepted. The space and the line break matter because
// browsers drop them when they read an address, which would leave a plain "javascript:".
test.each([
  ['https://example.org', true],
  ['MAILTO:a@example.org', true],
  ['/pages/home', true],
  ['www.example.org', true],
  ['javascript:x()', false],
  [' java\nscript:x()', false],
  ['data:text/html,x', false],
  [null, false],
])('the address %j becomes a link: %s', (address, isLink) => {
  // A refused address must leave no attribute at all, as an empty `href` would still be a link, to
  // the page itself.
  expect(
    show(() => html`<a href=${safeAddress(address)}></a>`)
      .el.querySelector('a')!
      .hasAttribute('href'),
  ).toBe(isLink);
});

test('a view that has gone hears nothing, also of what it asks for afterwards', () => {
  const model = people(1).at(0)!;
  const card = show(() => new Card({ model }));
  const heard = vi.fn();
  card.destroy();
  card.listenTo(model, 'change', heard);
  // A signal that is already aborted makes the browser ignore the new listener.
  window.addEventListener('resize', heard, { signal: card.signal });
  model.set({ firstname: 'Lee' });
  window.dispatchEvent(new Event('resize'));
  expect(heard).not.toHaveBeenCalled();
});
