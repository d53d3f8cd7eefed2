import type { Locator, Page } from '@playwright/test';
import { expect, press, type Site } from './fixtures';

export const submissions = '/feature/core/coresubmission/api';

/** A picture of one dot. */
export const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

const slide = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeVisible();

export async function next(page: Page, name: string) {
  await press(page, 'Next >>');
  await slide(page, name);
}

/** A stroke across a pad. */
export async function drawOn(pad: Locator) {
  await pad.evaluate(canvas => canvas.scrollIntoView({ block: 'center' }));
  await pad.hover({ position: { x: 30, y: 40 } });
  const { x, y } = (await pad.boundingBox())!;
  const { mouse } = pad.page();
  await mouse.down();
  await mouse.move(x + 90, y + 80, { steps: 4 });
  await mouse.move(x + 160, y + 30, { steps: 4 });
  await mouse.up();
}

/** Signs the form of a minor's sign-in, once their details are confirmed. */
export async function signAndSubmit(page: Page) {
  await drawOn(page.locator('#CoreQuestionSignatureSingleSignatureSignature canvas'));
  await press(page, 'Submit');
}

/** A room change of the seeded resident that no other journey knows, and what has been submitted for it. */
export async function newRoomChange(site: Site) {
  const ask = await site.as('resident@example.com');
  const [{ member_id }] = await ask('GET', '/feature/examples/examplesroomchange/api');
  const { id } = await ask('POST', '/feature/examples/examplesroomchange/api', {
    name: 'To the garden side',
    from_room: '1.01',
    member_id,
  });
  return {
    route: `documents/${id}`,
    /** Each submission as its answers, by the names of their questions. */
    async submitted() {
      const found: { _submission_datas: { question_name: string; data: unknown }[] }[] = await ask(
        'GET',
        `${submissions}?entity_id=${id}&expand=all`,
      );
      return found.map(({ _submission_datas }) => Object.fromEntries(_submission_datas.map(row => [row.question_name, row.data])));
    },
  };
}

/** From the list of documents to the first slide of a new check-in. */
export async function startCheckIn(page: Page) {
  await page.getByRole('link', { name: 'Room check-in' }).click();
  await press(page, 'Create new Document');
  await slide(page, 'Your arrival');
}

export async function signAs(page: Page, name: string) {
  await page.getByLabel('Name of the signer').fill(name);
  await press(page, 'Sign');
  await drawOn(page.locator('.sigPad canvas'));
}

/** Answers and signs a new check-in, so that only Finish is left to press. */
export async function fillInCheckIn(page: Page, room: string) {
  await startCheckIn(page);
  await page.getByLabel('Room number').fill(room);
  await next(page, 'Your room');
  await page.getByLabel('As new').check();
  await press(page, '9');
  await next(page, 'About you');
  await next(page, 'Sign');
  await signAs(page, 'Mia Reed');
}
