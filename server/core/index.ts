import type { ServerFeature } from '../feature';
import { builders } from './builders';
import { chat } from './chat';
import { costs } from './costs';
import { customFields } from './custom-fields';
import { dashboards } from './dashboards';
import { documents } from './documents';
import { events } from './events';
import { files } from './files';
import { menus } from './menus';
import { pages } from './pages';
import { people } from './people';
import { questions } from './questions';
import { site } from './site';
import { tasks } from './tasks';
import { workflow } from './workflow';

/** The subjects of the content system. Each may rely on those before it. */
export const core: readonly ServerFeature[] = [
  people,
  files,
  pages,
  site,
  events,
  costs,
  tasks,
  builders,
  menus,
  questions,
  documents,
  customFields,
  dashboards,
  workflow,
  chat,
];
