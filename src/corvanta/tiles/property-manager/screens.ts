/*
 * Leads the events, posts, team and universities paths of a property manager to their own pages,
 * and shows a plain dashboard for the rest.
 */
import { html } from 'lit-html';
import { screens } from '../../../lib/shell';
import { icon, View } from '../../../lib/views';
import { leadTo } from '../../scope';
import { ProjectIcons } from '../../views';

class Dashboard extends View {
  override template() {
    return html`<div class="veska-empty"><h1>Property Manager Dashboard</h1><span>${icon(ProjectIcons.dashboard)}</span></div>`;
  }
}

/**
 * `*b` is the catch-all, so an unknown path ends at the dashboard. Portfolios have no routes for
 * team or universities and fall through to it.
 */
export default screens({
  title: 'Property Manager Dashboard',
  routes: {
    'portfolio/:id/dashboard': Dashboard,
    'property/:id/dashboard': Dashboard,
    'portfolio/:id/events': leadTo('events', 'Portfolio'),
    'property/:id/events': leadTo('events', 'Property'),
    'portfolio/:id/posts': leadTo('posts', 'Portfolio'),
    'property/:id/posts': leadTo('posts', 'Property'),
    'property/:id/team': leadTo('team', 'Property'),
    'property/:id/universities': leadTo('universities', 'Property'),
    '*b': Dashboard,
  },
});
