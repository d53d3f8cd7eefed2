import type { Bars } from './phone/layout';
import type { MobileApp } from './phone/mobile-app';

/** The phone app that is running. There is none on the portal, whose pages do without the script of its frame. */
export let mobileApp: MobileApp | undefined;

export function setMobileApp(app: MobileApp) {
  mobileApp = app;
  return app;
}

/** For a screen of the app that brings its own title bar or tab bar. They stay until a page comes that brings others, or none. */
export const showBars = (bars: Bars) => mobileApp?.layout.showBars(bars);
