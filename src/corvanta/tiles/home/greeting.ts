/** The greetings, each until its hour. The small hours still belong to the evening before. */
const timesOfDay = [
  { until: 5, words: 'Good evening' },
  { until: 12, words: 'Good morning' },
  { until: 18, words: 'Good afternoon' },
  { until: 24, words: 'Good evening' },
];

export const greeting = (hour: number, name?: string | null) =>
  [timesOfDay.find(({ until }) => hour < until)!.words, name].filter(Boolean).join(', ');
