import { config } from '../config';
import { vent } from '../data';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:app:title': [title: string];
  }
}

/** The text of the app's title bar. A page of the portal keeps its own title. */
export function setTitle(title = config.title) {
  if (!config.isApp) return;
  document.title = title;
  vent.trigger('trigger:app:title', title);
}
