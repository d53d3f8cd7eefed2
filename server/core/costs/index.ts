/*
 * Seeds sample costs in Australian dollars, with a classification for each key of `spent`.
 */
import dayjs from 'dayjs';
import type { ServerFeature } from '../../feature';

const spent = {
  Upkeep: [
    { name: 'Lift service', unit: 'Quarterly', total: 1480 },
    { name: 'Mattresses', quantity: 12, total: 2868 },
  ],
  Utilities: [{ name: 'Internet', unit: 'Monthly', total: 899.95 }],
  Community: [
    { name: 'Barbecue supplies', total: 214.6 },
    { name: 'Hall hire by the chess club', type: 'Credit', unit: 'Weekly', total: 45 },
  ],
};

export const costs: ServerFeature = {
  seed(seed) {
    const currency_id = seed.server.records('Core.Currency').first({ code: 'AUD' })!.id;
    let day = dayjs();
    for (const [name, entries] of Object.entries(spent)) {
      const cost_classification_id = seed.insert('Core.CostClassification', { name });
      for (const cost of entries) {
        // The day runs on across the classifications: the first cost is dated 6 days ago, the
        // fifth 30.
        day = day.subtract(6, 'day');
        // `type` comes before the spread, so an entry's own type wins: the hall hire stays a
        // Credit.
        seed.insert('Core.Cost', { type: 'Debit', ...cost, date: day.format('YYYY-MM-DD'), cost_classification_id, currency_id });
      }
    }
  },
};
