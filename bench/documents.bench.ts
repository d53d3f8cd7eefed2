/*
 * Times how fast a slide of 30 questions appears, the first time and again, and counts what the
 * page fetches meanwhile. makeSurvey builds the document through the admin API before the portal
 * page opens. showSlide then runs in the page ten times, with a press on Cancel after each. The
 * requests are collected over all ten runs and sorted out by address at the end.
 */
import type { Page } from '@playwright/test';
import { test, type Site } from '../e2e/fixtures';
import { median, report } from './measure';

/**
 * The 30 questions go through this list three times. TextField stands in it twice, so there are
 * six of those and three of each other kind.
 */
const kinds = ['TextField', 'RadioButton', 'Checkbox', 'Combobox', 'Likert', 'Slider', 'DatePicker', 'TextArea', 'FileUpload', 'TextField'];
const count = 30;

test('a slide of 30 questions', async ({ portal, site }) => {
  await makeSurvey(site);
  const page = await portal('resident@example.com', '/examples/documents#documents/1');
  await page.getByRole('link', { name: 'Long survey' }).click();
  await page.getByRole('button', { name: 'Create new Document' }).waitFor();
  await page.waitForLoadState('networkidle');
  const asked: string[] = [];
  // Listens only once the network is idle, so that the loading of the page itself is not counted.
  page.on('request', request => asked.push(request.url()));

  const times = [];
  for (let run = 0; run < 10; run++) {
    times.push(await showSlide(page));
    await page.getByRole('button', { name: 'Cancel' }).click();
  }
  const counted = (pattern: RegExp) => ({ value: asked.filter(address => pattern.test(address)).length, unit: '', limit: 0 });
  report('shows the first time', { value: times[0]!, unit: 'ms', limit: 100 });
  // The first showing is reported by itself, and this is the median of the other nine.
  report('shows again', { value: median(times.slice(1)), unit: 'ms', limit: 100 });
  report('requests for records', counted(/\/api/));
  report('editors, pads and canvases fetched', counted(/rich-text|markdown|sketchpad|signing/));
});

/** From the press until all questions are laid out. */
const showSlide = (page: Page) =>
  page.evaluate(async wanted => {
    const started = performance.now();
    document.querySelector<HTMLElement>('.veska-create-button')!.click();
    // Each round gives way to the page through a timeout; a loop without it would block the very
    // work it waits for.
    while (document.querySelectorAll('.question').length < wanted) await new Promise(next => setTimeout(next));
    // Asking for a rectangle forces the layout to be computed now, which brings it into the
    // measured time.
    document.body.getBoundingClientRect();
    return performance.now() - started;
  }, count);

async function makeSurvey(site: Site) {
  const ask = await site.as('admin@example.com');
  const make = (name: string, values: object) => ask('POST', `/admin/core/core${name.toLowerCase()}/api`, values);
  const settings = { name: 'Long survey', entity_name: 'RoomChange' };
  // The order matters, as each record needs the id of the one before: the content area, the
  // document in it, then a version that names the document as its instance.
  const document = await make('Document', { ...settings, content_area_id: (await make('ContentArea', { name: settings.name })).id });
  // The tiles go into the content area that this answer names, not the one made above.
  const { id: version, content_area_id } = await make('Document', {
    ...settings,
    instance_id: document.id,
    content_area_id: document.content_area_id,
  });
  const slide = await make('SlideBuilderTile', { _page_tile_id: { content_area_id } });
  for (let index = 0; index < count; index++) {
    await make(`${kinds[index % kinds.length]}QuestionTile`, {
      name: `Question ${index + 1}`,
      _question_options: ['Never', 'Sometimes', 'Often', 'Always'].map(option => ({ option })),
      _page_tile_id: { content_area_id, parent_id: slide.page_tile_id },
    });
  }
  // Published last, when the slide and all its questions are in place.
  await ask('PUT', `/admin/core/coredocument/api/${version}`, { published: 1 });
}
