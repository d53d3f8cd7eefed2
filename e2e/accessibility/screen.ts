import type { Page } from '@playwright/test';
import type { Site } from '../site';

/** A row of the accessibility journey: a path of the portal or a route of the app, and the way from there to what is checked. */
export type Screen = ({ portal: string; onPhone?: boolean } | { app: string }) & {
  name: string;
  /** A seeded login, or null for a visitor. */
  as: 'resident' | 'staff' | 'corporate' | 'admin' | null;
  /** The steps to a screen that has no address, such as a dialog or an open row. */
  open?(page: Page, site: Site): Promise<unknown>;
  /** A text that is there only once the screen has loaded: a page that is still empty would pass every check. */
  shows: string | RegExp;
};

/** For `open`: presses the first button of each name, one after the other. */
export const pressing =
  (...names: (string | RegExp)[]) =>
  async (page: Page) => {
    for (const name of names) await page.getByRole('button', { name, exact: true }).first().click();
  };
