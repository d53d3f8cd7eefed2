/*
 * Draws a dashboard card with a timeline in it. The record is fetched as a need of the screen,
 * with its relations expanded, so that the entries and the reminders come in one answer. The card
 * turns both into lists and hands them to a TimelineItemView below the header.
 */
import { html } from 'lit-html';
import { action, listOf } from '../../../lib/data';
import type { Row } from '../../../lib/entity';
import { screens } from '../../../lib/shell';
import { TimelineItemView } from '../../../lib/timeline';
import { View } from '../../../lib/views';
import { cardClass, cardHeader } from '../../dashboards/card';

interface Source {
  _timeline?: Row[];
  _reminders?: Row[];
}

/** Every timeline tile shows this one record. */
const fetchSource = action<{ expand: string }, Source>({ method: 'GET', path: '/feature/reference/referenceecho/api/1' });

class TimelineCard extends View<{ source: Source }> {
  static override tag = 'section';
  static override className = cardClass;

  override template() {
    return html`${cardHeader('Timeline')}${this.place('timeline', () => this.timeline())}`;
  }

  /**
   * A record without entries or reminders gives empty lists. The rows are marked as the server's
   * own, not as edits made here.
   */
  private timeline() {
    const { _timeline, _reminders } = this.options.source;
    return new TimelineItemView({
      collection: listOf('Core.Timeline').set(_timeline ?? [], { fromServer: true }),
      reminders: listOf('Core.Reminder').set(_reminders ?? [], { fromServer: true }),
    });
  }
}

export default screens({ needs: { source: () => fetchSource({ expand: 'all' }) }, routes: { '': TimelineCard } });
