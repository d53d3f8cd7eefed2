/*
 * Seeds an administrators' page of eight tiles, two one-question documents with a backlog of
 * submissions, and a content area with three tiles that belongs to the Core plugin. Both documents
 * go through the same function, which spreads their submissions over the past seven or eight days.
 * Senders, times of day and answers come from plain arithmetic rather than chance, so they follow
 * from the tables here and the users in the database.
 */
import dayjs from 'dayjs';
import { timestampOf } from '../../../src/lib/entity';
import { seedDocument } from '../../core/documents';
import { questionsIn } from '../../core/questions';
import type { PlacedTile, Seed } from '../../seed/seed';
import type { Host } from '../host';

/** `perDay` goes back from yesterday. Each submission answers the one question with a number from 1 to `most`. */
const forms = [
  { name: 'Repair request', question: 'Things to repair', most: 3, perDay: [7, 12, 3, 5, 8, 6, 2, 4] },
  { name: 'Laundry survey', question: 'Loads per week', most: 4, perDay: [3, 6, 2, 1, 5, 4, 3] },
];

/**
 * The attribute repeats the first form's question word for word, so a new wording belongs in both
 * places.
 */
const answers = {
  metric: 'regularFieldValueOverTime',
  number_of_entries_displayed: 6,
  time_unit: '1',
  default_graph_type: 'doughnut',
  attributes: 'Things to repair',
};

const rows: PlacedTile[][] = [
  [{ tile: 'Core.HtmlTile', settings: { html: '<h1>Dashboard</h1>' } }],
  [{ tile: 'Core.DocumentDashboardTile' }, { tile: 'Core.DocumentEntityTile', settings: answers }],
  [{ tile: 'Core.SetupTodoDashboardTile' }],
  [{ tile: 'Core.TimelineTile' }],
  [{ tile: 'Core.SocialTodoDashboardTile' }, { tile: 'Core.ExportDocumentationDashboardTile' }],
  [{ tile: 'Core.DashboardDisplayTile' }],
];

/** Core's own dashboard, which the last tile displays. */
const ofCore = ['Core.SocialDashboardTile', 'Core.SocialCampaignDashboardTile', 'Core.PageTrafficDashboardTile'] as const;

export const dashboards: Host = {
  name: 'Dashboard',
  about: 'Charts that lead to their entries, to-dos to tick off, and reminders to move along a timeline.',
  links: [{ text: 'The dashboard', address: '/examples/dashboard', isForAdministrators: true }],
  seed(seed) {
    for (const form of forms) seedSubmissions(seed, form);
    // A tile's place follows from the nesting: the second tile of the second row gets row 1 and
    // column 1.
    const tiles = rows.flatMap((tiles, row) => tiles.map((tile, column) => ({ ...tile, row, column })));
    const plugin_id = seed.server.records('Core.Plugin').first({ name: 'Core' })!.id;
    seed.place(
      seed.save('Core.ContentArea', { name: 'Dashboard of Core', plugin_id }).id,
      ofCore.map((tile, column) => ({ tile, column })),
    );
    seed.page({ name: 'Dashboard', slug: 'examples/dashboard', show: 0, security_scheme: 'administrators' }, tiles);
  },
};

function seedSubmissions(seed: Seed, { name, question, most, perDay }: (typeof forms)[number]) {
  const tiles: PlacedTile[] = [{ tile: 'Core.TextFieldQuestionTile', settings: { name: question, required: 1 } }];
  const { content_area_id } = seedDocument(seed, { name }, [{ name, tiles }]);
  const { id: page_tile_id, parent_id: slide_id, tile_type_id } = questionsIn(seed.server.system, content_area_id)[0]!;
  // At least one user must exist: a remainder by zero would pick nobody, and reading the id would
  // throw.
  const senders = seed.server.records('Core.User').list({ sort: 'id', direction: 'DESC', limit: 20 });

  // The oldest first: the newest has the highest id, and tops the list of submissions.
  for (const [daysBefore, count] of [...perDay.entries()].reverse()) {
    // Index 0 stands for yesterday, hence the extra day.
    const morning = dayjs()
      .subtract(daysBefore + 1, 'day')
      .hour(8)
      .startOf('hour');
    for (let turn = 0; turn < count; turn++) {
      // Mixes turn and day, so that sender and minute vary. For the repair form, turn 1 at index 2
      // gives 1 * 3 + 2 * 7 = 17: the sender at index 17 of 20, a time 3671 + 17 * 53 = 4572
      // seconds after eight, so 09:16:12, and the answer (1 + 2) % 3 + 1 = 1.
      const variety = turn * most + daysBefore * 7;
      const created = timestampOf(morning.add(turn * 3671 + variety * 53, 'second').toDate());
      const user_id = senders[variety % senders.length]!.id;
      const submission_id = seed.insert('Core.Submission', { content_area_id, user_id, finished: 1, progress: 100, created });
      const data = { text: String(((turn + daysBefore) % most) + 1) };
      const answer = { question_name: question, data, page_tile_id, slide_id, tile_type_id };
      seed.insert('Core.SubmissionData', { ...answer, submission_id, content_area_id, created });
    }
  }
}
