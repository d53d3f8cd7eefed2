/** The cell of a day ("2024-03-05") in the month on screen. */
export const dayCell = (day: string) => document.querySelector(`.calendar time[datetime="${day}"]`)!.closest('[role=cell]')!;
