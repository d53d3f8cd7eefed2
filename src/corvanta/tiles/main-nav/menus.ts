import type { Emitter } from '../../../lib/data';
import { currentPath } from '../../navigation';

/** What every place has. */
export const placeSections = { residents: 'Residents', posts: 'Posts', events: 'Events', universities: 'Universities' };

/** What only a property has. They follow the role's sections while one is open. */
export const propertySections = { 'property-settings': 'Settings', team: 'Team' };

/** The screens of the corporate portal besides its dashboard, by their routes. */
export const corporateScreens = { property: 'Properties', portfolio: 'Portfolios', admin: 'Users' };

/** Stands before the sections. A role without one has no menu. */
export const menuHeadings: { [role: string]: string } = {
  CorporateManager: 'Corporate Manager',
  PelbrookStaff: 'Staff',
  PropertyManager: 'Property Manager',
  TeamMember: 'Property Manager',
};

/** What the address says: "/events/corporate/portfolio/4" is the portfolio 4 in the section "events". */
export function whereabouts(path = currentPath()) {
  const [section = '', , kind, id, tab] = path.split('/').filter(Boolean);
  const idOf = (wanted: string) => (kind === wanted && parseInt(id ?? '')) || undefined;
  return { section, tab, portfolio: idOf('portfolio'), property: idOf('property') };
}

/** For a link's click: raises the event, unless the browser is asked to open the link somewhere else. */
export const raising = (bus: Emitter, name: string, detail?: unknown) => (click: MouseEvent) => {
  if (click.ctrlKey || click.metaKey || click.shiftKey || click.altKey) return;
  click.preventDefault();
  bus.trigger(name, detail);
};
