/*
 * Makes the form for a calendar record, with a heading and four fields, as a ready class.
 */
import { html } from 'lit-html';
import { form } from '../../controls';

export const CreateCalendar = form<'Core.Calendar'>({
  formId: 'CalendarExtensionAdminCalendar',
  formClass: 'card',
  saveLabel: 'Save Calendar',
  content: own => html`<h1>Create Calendar</h1>${own.fields(['name', 'foreign_type', 'public', 'events'])}`,
});
