/*
 * Builds a document that holds each kind of question, then answers it in the portal and reads back
 * what was stored. The slides table drives both ends: publish turns it into tiles through the
 * admin API, and journey compares the stored questions with its keys. Between the two, answerAll
 * fills in the slides through a Way, a set of gestures that is either keyboard or touch. A test
 * therefore publishes first, under a name of its own, and then opens the portal at the route of a
 * new room change.
 */
import type { Locator, Page } from '@playwright/test';
import type { QuestionKind } from '../server/examples/documents/check-in';
import { drawOn, newRoomChange, submissions } from './documents';
import { expect, phone, press, test, type Site } from './fixtures';

const options = { _question_options: [{ option: 'First' }, { option: 'Second' }] };
const about = (feature: string, entity: string) => ({ feature, entity });

/** Each kind under its own name, in the order of the document. */
const slides = [
  {
    DatePicker: {},
    Combobox: options,
    EntitySelector: about('Corvanta', 'university'),
    RadioButton: options,
    Checkbox: { _question_options: [{ option: 'Third' }] },
    Likert: {},
    TextField: {},
    TextArea: {},
    Markdown: {},
  },
  {
    Slider: {},
    FileUpload: {},
    EntityChipsSelector: about('Corvanta', 'property'),
    EntityCreator: about('Examples', 'emergency_contact'),
    DrawingCanvas: {},
    Signature: {},
  },
] as const;
/**
 * The Record type makes compilation fail when a kind has no place on a slide. The spread keeps the
 * order of the keys, nine of the first slide and then six of the second, and journey relies on
 * that order.
 */
const everyKind: Record<QuestionKind, object> = { ...slides[0], ...slides[1] };

/**
 * The id from the first POST goes into the second as instance_id, and the tiles hang on the
 * content area that the second one returns. Publishing comes last, when the slides are complete.
 */
async function publish(site: Site, name: string) {
  const ask = await site.as('admin@example.com');
  const documents = '/admin/core/coredocument/api';
  const settings = { name, entity_name: 'RoomChange' };
  const { id: instance_id } = await ask('POST', documents, settings);
  const { id, content_area_id } = await ask('POST', documents, { ...settings, instance_id });
  for (const kinds of slides) {
    const slide = await ask('POST', '/admin/core/coreslidebuildertile/api', { name: 'Slide', _page_tile_id: { content_area_id } });
    // The outer entries() adds the position, so DatePicker gets row 0 and Combobox row 1 on the
    // first slide, and Slider starts again at row 0 on the second.
    for (const [row, [kind, own]] of Object.entries(kinds).entries()) {
      const _page_tile_id = { content_area_id, parent_id: slide.page_tile_id, row };
      await ask('POST', `/admin/core/core${kind.toLowerCase()}questiontile/api`, { name: kind, required: 1, ...own, _page_tile_id });
    }
  }
  await ask('PUT', `${documents}/${id}`, { published: 1 });
}

interface Way {
  choose(list: Locator): Promise<unknown>;
  push(button: Locator): Promise<unknown>;
  pickDay(field: Locator): Promise<unknown>;
}

const byTap: Way = {
  choose: list => list.selectOption({ index: 1 }),
  push: button => button.tap(),
  async pickDay(field) {
    await field.tap();
    // The space after 15 ties the match to the day at the start of the option's name.
    await field.page().getByRole('option', { name: /^15 / }).tap();
  },
};
const byKeyboard: Way = {
  choose: list => list.press('ArrowDown'),
  push: button => button.press('Space'),
  async pickDay(field) {
    await field.press('ArrowDown');
    await field.press('Enter');
  },
};

async function answerAll(page: Page, { choose, push, pickDay }: Way) {
  const field = (name: string) => page.getByLabel(name).first();
  await press(page, 'Next >>');
  // The empty slide is refused with one error for each of its nine required questions.
  await expect(page.locator('.question small.error')).toHaveCount(9);
  await pickDay(field('DatePicker'));
  await choose(field('Combobox'));
  await choose(field('EntitySelector'));
  await push(field('First'));
  await push(field('Third'));
  // Without exact, any button with a 7 somewhere in its name would match too.
  await push(page.getByRole('button', { name: '7', exact: true }));
  for (const name of ['TextField', 'TextArea', 'Markdown']) await field(name).fill('Yes');
  await press(page, 'Next >>');

  await press(page, 'Finish');
  // Six questions but five errors: the Slider is not complained about, and nothing below answers
  // it.
  await expect(page.locator('.question small.error')).toHaveCount(5);
  await field('FileUpload').setInputFiles({ name: 'note.txt', mimeType: 'text/plain', buffer: Buffer.from('Hi') });
  await field('EntityChipsSelector').fill('Banksia');
  await page.getByRole('option', { name: /Banksia/ }).click();
  await page.getByPlaceholder('Name', { exact: true }).first().fill('Helen Reed');
  await page.getByPlaceholder('Phone').fill('0491 570 156');
  await drawOn(page.locator('.drawingCanvas canvas'));
  await page.getByLabel('Name of the signer').fill('Mia Reed');
  await press(page, 'Sign');
  await drawOn(page.locator('.sigPad canvas'));
}

async function journey(page: Page, site: Site, name: string, way: Way) {
  await page.getByRole('link', { name }).click();
  await press(page, 'Create new Document');
  await answerAll(page, way);
  await press(page, 'Finish');
  await expect(page.getByText('The document has been saved.')).toBeVisible();
  await page.getByRole('button', { name: /^Edit / }).click();
  await expect(page.getByLabel('TextField')).toHaveValue('Yes');
  // Going forward, back and forward again shows that the signature outlasts a change of slide in a
  // reopened document.
  await press(page, 'Next >>');
  await press(page, '<< Back');
  await press(page, 'Next >>');
  await expect(page.getByRole('img', { name: 'Signature' })).toBeVisible();

  const ask = await site.as('admin@example.com');
  // The newest submission is the one just saved. The answer may be a page with items or the bare
  // result, and flat() makes a plain list of either.
  const [{ plainhtml }] = await ask('GET', `${submissions}?expand=plainhtml&sort=id&direction=DESC&page=1&per_page=1`).then(answer =>
    [answer.items ?? answer].flat(),
  );
  const names = [...plainhtml.matchAll(/<dt>(.*?)<\/dt>/g)].map(([, asked]) => asked);
  expect(names).toEqual(Object.keys(everyKind));
}

test('every kind of question is answered by keyboard after a refusal, and read in the order of the document', async ({ portal, site }) => {
  await publish(site, 'By keyboard');
  const { route } = await newRoomChange(site);
  await journey(await portal('resident@example.com', `/examples/documents#${route}`), site, 'By keyboard', byKeyboard);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('every kind of question is answered by tap after a refusal', async ({ portal, site }) => {
    await publish(site, 'By tap');
    const { route } = await newRoomChange(site);
    await journey(await portal('resident@example.com', `/examples/documents#${route}`), site, 'By tap', byTap);
  });
});
