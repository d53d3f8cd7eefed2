/*
 * Lists the posts as staff write them and the resident's tiles in the app, from notices to
 * settings. Staff rows start from one portfolio's posts and open a tab's first entry or a form.
 * The notices need a post to arrive while the app is open, which `receivePost` brings about.
 */
import type { Page } from '@playwright/test';
import { expect, type Site } from '../../fixtures';
import { pressing, type Screen } from '../screen';

const harbour = '/posts/pelbrook-staff/portfolio/1';

/**
 * Takes whichever post is first in the tab, so the rows depend on the tab having one and not on
 * its title.
 */
async function openFirstOf(page: Page, list: string) {
  await page.getByRole('tab', { name: list }).click();
  await page.locator('.veska-super-list-list-row').first().click();
}

/**
 * Apply is offered on an opened template, hence the order. The offer to copy it into the drafts is
 * what gets checked; it is not accepted.
 */
async function applyTemplate(page: Page) {
  await openFirstOf(page, 'Library');
  await pressing('Apply')(page);
}

/** Hands the app a notification as the phone would. */
async function receivePost(page: Page, site: Site) {
  const ask = await site.as('resident@example.com');
  // The push needs the id of a post this resident has and the member it goes to. If either list is
  // empty, this fails at once, outside the retries below.
  const [[{ id }], [{ member_id }]] = await Promise.all([
    ask('GET', '/feature/corvanta/corvantapost/api?student_session_posts=1'),
    ask('GET', '/feature/corvanta/corvantastudent/api?member_name=Mia Reed'),
  ]);
  // A push the app does not show within a second is sent again, so it does not matter if the app
  // was not yet listening at the first one.
  await expect(async () => {
    await page.request.post('/outbox/push', { data: { member: member_id, trigger: `trigger:app:post:${id}` } });
    await expect(page.getByRole('article')).toBeVisible({ timeout: 1000 });
  }).toPass();
}

export default [
  { name: 'a refused post', as: 'staff', portal: harbour, open: pressing('Add', 'Create'), shows: 'Title is required' },
  {
    name: 'a scheduled post',
    as: 'staff',
    portal: harbour,
    onPhone: true,
    // The end date belongs to the opened post, so a post has to be opened from the tab first.
    open: page => openFirstOf(page, 'Scheduled'),
    shows: 'Schedule End Date',
  },
  { name: 'a published post', as: 'staff', portal: harbour, open: page => openFirstOf(page, 'Published'), shows: 'Delete' },
  { name: 'applying a template', as: 'staff', portal: harbour, open: applyTemplate, shows: 'Copy post into drafts' },
  { name: 'notices', as: 'resident', app: 'corvanta_notifications_stream_tile', open: receivePost, shows: 'seconds ago' },
  { name: 'the market place', as: 'resident', app: 'corvanta_market_place_tile', shows: 'Coupon code' },
  { name: 'the ID card', as: 'resident', app: 'corvanta_student_id_card_tile', shows: 'years old' },
  { name: 'the profile', as: 'resident', app: 'corvanta_student_profile_tile', shows: 'Wattle House' },
  { name: 'editing the profile', as: 'resident', app: 'corvanta_student_profile_tile/edit', shows: 'First name' },
  { name: 'a new password', as: 'resident', app: 'corvanta_student_profile_tile/password', shows: 'Confirm password' },
  { name: 'settings', as: 'resident', app: 'corvanta_student_settings_tile', shows: 'Version' },
] satisfies Screen[];
