/*
 * Describes a check-in form as a record of settings around a content area: what its PDF contains,
 * where submissions are mailed, and which Trello board and list get a card. The mail and Trello
 * fields are grouped under their own legends in the admin pages. Employees may read just the
 * content area and the name.
 */
import { entity, flag, isOn, number, one, text } from '../../lib/entity';

/**
 * Ends the tips of the email and both Trello fields, so it has to read on from "to". Turning
 * auto_response_email on makes email_question required; while it is off, the question may stay
 * empty.
 */
const upon = 'upon the check in form submission';

/** A form to sign in with: the tiles of its content area ask, and the submissions there answer. The server acts on the settings. */
export const CheckInForm = entity({
  display: 'check_in_form_name',
  fields: {
    content_area_id: { ...one('Core.ContentArea', { far: false, control: false, keeps: 'check-in forms use it' }), initial: 0 },
    check_in_form_name: text({ required: true, length: [1, 255], tip: false }),
    tabular_pdf: flag({
      label: 'Tabulate PDF Submission',
      tip: 'Tabulate the submission results when generating the PDF for this check in form',
    }),
    include_score: flag({
      initial: 0,
      label: 'Include Score',
      tip: 'Calculates the total score for the check in form submission and adds it to the top of the PDF submission',
    }),
    email: text({ pattern: 'email', tip: `The email to send the form data to ${upon}` }),
    auto_response_email: flag({ initial: 0, on: 'edit' }),
    /** The id of the question's page tile. */
    email_question: number({ required: form => isOn(form.auto_response_email), on: 'edit' }),
    email_id: number({ control: false }),
    admin_email_id: number({ control: false }),
    trello_board_name: text({ label: 'Trello Board Name', tip: `The trello board to add a card with form data to ${upon}` }),
    trello_list_name: text({ label: 'Trello List Name', tip: `The trello list to add a card with form data to ${upon}` }),
  },
  access: { read: [{ employee: ['content_area_id', 'check_in_form_name'] }] },
  admin: {
    filters: [],
    legends: { email: 'Email Settings', trello_board_name: 'Trello create card settings' },
  },
});
