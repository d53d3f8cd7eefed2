/*
 * Shows a post template's copy as a form in a dialog and hands the finished draft to `send`. The
 * dialog's own Copy button submits the form, whose buttons are switched off, and the dialog closes
 * only after `send` has answered true.
 */
import { html, nothing } from 'lit-html';
import { Form } from '../../../lib/controls';
import { isOn } from '../../../lib/entity';
import { dialog } from '../../../lib/views';
import type { Post } from '../../records';
import { problemsOf } from './drafts';
import { onlyTarget, scheduleFields, targetChecklist, type Aim } from './fields';

/** Asks for the title, the targets and the dates of a draft that is made from a template. It stays until `send` answers true. */
export function askToApply(copy: Post, aim: Aim, send: (draft: Post) => Promise<boolean>) {
  const view = new ApplyPostLibraryDialogView(copy, aim, async draft => {
    // `asking` is declared further down, which works because this runs only on a later submit.
    if (await send(draft)) asking.close();
  });
  const asking = dialog({
    title: 'Copy post into drafts',
    view,
    buttons: ['Copy', 'Cancel'],
    escKey: true,
    width: '32rem',
    callback(button, el) {
      if (button === 1) void view.onSubmit(el.querySelector('[data-index="1"]')!);
      // False for Copy keeps the dialog open while the form is checked and sent; a refused draft
      // can then be corrected.
      return button !== 1;
    },
  });
  return view;
}

class ApplyPostLibraryDialogView extends Form<Post> {
  constructor(copy: Post, aim: Aim, save: (draft: Post) => unknown) {
    super({ model: copy, saveLabel: false, cancelLabel: false, content: form => content(form, aim), save });
    // The draft is judged against the copy that it started from.
    this.draft.checks = () => problemsOf(this.draft, copy);
  }
}

function content(form: Form<Post>, aim: Aim) {
  const only = onlyTarget(aim);
  return html`
    <p>Please adjust the post title as needed.</p>
    ${form.field('title', { placeholder: 'Title' })}
    ${only ? html`<p>Copying post to ${only.displayText}</p>` : targetChecklist(form, aim)}
    ${isOn(form.draft.get('is_scheduled')) ? scheduleFields(form) : nothing}`;
}
