/*
 * Runs `createPost` against a small seeded firm and checks what ends up stored, which shared lists
 * the post joins, and whether a refusal or failure is announced. Tests begin with `writing`, which
 * signs a user in and puts a property in scope, and many read the stored row back through `saved`.
 * The bus listener and the two mocked views are shared by them all, so their recorded calls are
 * cleared before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { at } from '../../../server/corvanta/seed/clock';
import { firmForTest } from '../../../server/corvanta/testing/small-firm';
import { listOf, recordOf, vent } from '../../lib/data';
import { alert, reportFailure } from '../../lib/views';
import { initialiseGlobals, shared } from '../state';
import { createPost } from '.';

// The mocked `reportFailure` returns undefined, which `createPost` takes as "not saved" and stops
// on.
vi.mock('../../lib/views', () => ({ alert: vi.fn(), reportFailure: vi.fn() }));

const succeeded = vi.fn();
vent.on('trigger:postSuccessful', succeeded);
beforeEach(() => vi.clearAllMocks());

/**
 * The near property is in scope for both roles, so a test that expects it to be ignored has
 * something to ignore. `saved` is a function because the post has no id until it has been stored.
 */
function writing(role: 'staff' | 'corporate', values = {}) {
  const firm = firmForTest(role);
  initialiseGlobals().currentUser =
    role === 'staff'
      ? recordOf('Corvanta.PelbrookStaff', { id: firm.near.PelbrookStaff })
      : recordOf('Corvanta.CorporateManager', { id: firm.corporateManager });
  shared.currentProperty.set(firm.stored('Property', firm.near.Property));
  const post = recordOf('Corvanta.Post', { title: 'Lift', feature_image: firm.feature_image, ...values });
  return { ...firm, post, saved: () => firm.stored('Post', Number(post.id), 'propertys|portfolios|students') };
}

// Three properties in two portfolios must give two portfolio ids. Only the near portfolio is put
// into the shared list, so the far one has to arrive by its id. The manager passes no
// `selectedId`, which keeps the post out of the filtered list.
test('properties bring their portfolios, each once; without a scope the post joins only the whole list', async () => {
  const { post, saved, near, far, add, stored, corporateManager } = writing('corporate');
  const ids = [near.Property, far.Property, add('Property', { name: 'Annex', portfolio_id: near.Portfolio })];
  shared.currentPortfolios.add(stored('Portfolio', near.Portfolio));
  await createPost(
    { originalModel: post, isCorporateManager: true },
    listOf(
      'Corvanta.Property',
      ids.map(id => stored('Property', id)),
    ),
  );

  expect(saved()).toMatchObject({ propertys: ids, portfolios: [near.Portfolio, far.Portfolio], corporate_manager_id: corporateManager });
  expect([shared.currentPosts.length, shared.currentFilteredPosts.length]).toEqual([1, 0]);
  expect(succeeded).toHaveBeenCalledExactlyOnceWith(post);

  // A house that somebody else looks after may be known by its id only.
  await createPost({ originalModel: post }, listOf('Corvanta.Property', [stored('Property', near.Property), { id: far.Property }]));
  // The new selection replaces the old one: the annex is gone, and the far portfolio is kept
  // although the bare id came without a `portfolio_id`.
  expect(saved()).toMatchObject({ propertys: [near.Property, far.Property], portfolios: [near.Portfolio, far.Portfolio] });
});

// The template is copied before the first save, so both are stored as posts of their own. The
// library post is let through before the property in scope is considered, and it joins only the
// whole list: two posts there, one in the filtered list.
test('without a selection a post goes to the property in scope, and a library post nowhere', async () => {
  const { post, saved, near, stored } = writing('staff');
  const template = post.copy().set({ is_library: 1 });
  for (const originalModel of [post, template]) await createPost({ originalModel }, listOf('Corvanta.Property'));
  expect([saved().propertys, stored('Post', Number(template.id), 'propertys').propertys]).toEqual([[near.Property], []]);
  expect([shared.currentPosts.length, shared.currentFilteredPosts.length]).toEqual([2, 1]);
  expect(alert).not.toHaveBeenCalled();
});

// Aiming at residents publishes at once unless the post is scheduled. `propertys` must stay empty
// even though a property is in scope.
test.each([
  [{}, 1],
  [{ is_scheduled: 1, schedule_date: at(1) }, 0],
])('a message to residents with %o is published: %i', async (values, is_published) => {
  const { post, saved, near, stored } = writing('staff', values);
  await createPost({ originalModel: post }, listOf('Corvanta.Student', [stored('Student', near.Student)]));
  expect(saved()).toMatchObject({ students: [near.Student], propertys: [], is_published });
});

// The first two rows fail while the post is being aimed, which alerts. The last two are library
// posts, so they pass that step without a property and fail in validation, which is logged without
// an alert.
test.each([
  ['without a property in the corporate portal', 'Corvanta.Property', {}, [['Please select a Property for this Post.']]],
  ['without a resident', 'Corvanta.Student', {}, [['Please select a Resident for this Post.']]],
  ['without a title', 'Corvanta.Property', { title: '', is_library: 1 }, []],
  ['whose picture was removed', 'Corvanta.Property', { delete_image: 1, is_library: 1 }, []],
] as const)('a post %s is not sent', async (_, kind, values, alerts) => {
  const { post, site } = writing('corporate', values);
  // Both branches look alike, but each narrows `kind` to one entity, which gives the list its
  // exact type.
  expect(await createPost({ originalModel: post, isCorporateMode: true }, kind === 'Corvanta.Student' ? listOf(kind) : listOf(kind))).toBe(
    false,
  );
  expect([site.requests, vi.mocked(alert).mock.calls]).toEqual([[], alerts]);
});

// This post passes validation and it is the save that rejects, so the lists and the success event,
// which come after it, are never reached.
test('a refused post is reported and joins no list', async () => {
  const { post, far, stored } = writing('staff');
  await createPost({ originalModel: post }, listOf('Corvanta.Property', [stored('Property', far.Property)]));
  expect(reportFailure).toHaveBeenCalledOnce();
  expect([shared.currentPosts.length, succeeded.mock.calls]).toEqual([0, []]);
});

test("a portfolio's page does not fall back on the property that was visited before", async () => {
  const { post, site } = writing('staff');
  expect(await createPost({ originalModel: post, isPortfolio: true }, listOf('Corvanta.Property'))).toBe(false);
  expect(site.requests).toEqual([]);
});

// On the second call the post is stored and has no property, so an empty selection leaves its aim
// alone instead of falling back on the property in scope.
test('a message to a resident that is edited on the page of a property stays theirs alone', async () => {
  const { post, saved, near, stored } = writing('staff');
  await createPost({ originalModel: post }, listOf('Corvanta.Student', [stored('Student', near.Student)]));
  await createPost({ originalModel: post.set({ title: 'Lifts' }) }, listOf('Corvanta.Property'));
  expect(saved()).toMatchObject({ title: 'Lifts', students: [near.Student], propertys: [] });
});
