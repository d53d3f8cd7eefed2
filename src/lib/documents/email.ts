import { config } from '../config';
import { Form } from '../controls';
import { blank, isKeptOnDevice, type AnyRecord } from '../data';
import { isUuid, type Entity } from '../entity';
import { isOnline } from '../shell';
import { LightboxRegion, showMessage } from '../views';
import type { Submission } from './versions';

/** Asks for a recipient and saves a record of the host's e-mail entity. The server sends the message. */
export function emailDocument(entity: Entity, submission: Submission) {
  const form = new Form({
    model: blank.record(entity, { submission_id: submission.id, _submission_id: submission }),
    formId: 'Email',
    formClass: 'veska-document-email-form',
    fieldset: true,
    legend: 'Email Document',
    saveLabel: 'Send Email',
    fields: {
      name: { label: 'Name', tooltip: 'The name for your client', className: 'veska-document-email-name' },
      email: { label: 'Email', tooltip: 'The email to send to', className: 'veska-document-email-email', fieldType: 'email' },
    },
    save: sendDocumentEmail,
  }).whenDone(LightboxRegion.close);
  LightboxRegion.show(form, { width: '90%', maxWidth: 800, closeButton: false });
}

/** An e-mail about a submission that the server has not got yet waits behind that one on the device. */
async function sendDocumentEmail(email: AnyRecord) {
  email.remote = !config.isApp || (isOnline() && !isUuid(email.get('submission_id')));
  const isKept = isKeptOnDevice(email);
  await email.save();
  const later = "You appear to currently be offline, so we'll automatically send this email for you when you next come online.";
  showMessage('success', isKept ? later : 'The email has been sent.');
}
