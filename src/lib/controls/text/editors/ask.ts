import { dialog } from '../../../views';
import type { FormField } from '../../form/definition';
import { Form } from '../../form/form';

interface Question {
  title: string;
  field: FormField;
  saveLabel: string;
  /** Says what is wrong with an answer. */
  check?(answer: string): string | false;
}

/** Asks for one value in a dialog. Nothing is answered when it is left. */
export async function ask({ title, field, saveLabel, check }: Question) {
  let answer: string | undefined;
  const form: Form = new Form({
    fields: { answer: { width: '', ...field } },
    saveLabel,
    beforeSubmit(values) {
      const wrong = check?.(values.answer);
      if (wrong) form.showErrors({ answer: wrong });
      return !wrong;
    },
    save: values => {
      answer = values.answer;
    },
  });
  const asking = dialog({ title, view: form, buttons: false, escKey: true });
  form.whenDone(() => asking.close());
  form.control('answer')?.focus();
  await asking.answer;
  return answer;
}
