/*
 * Takes one file or several, depending on `multiple`. Either way the stored files go on the model
 * first, and the answer is read from the control's value as the attributes of each file record.
 */
import { FileMultipleFieldUpload, FileSingleField } from '../../../../lib/controls';
import { listOf, recordOf, type AnyRecord } from '../../../../lib/data';
import { isOn, type Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';

export default questionScreens<Row[]>(({ question, answer, model, options }) => {
  const files = listOf('Core.File', answer);
  const fieldId = options.fieldId + question.id;
  const rowsOf = (records: readonly AnyRecord[]) => records.map(({ attributes }) => attributes);

  if (!isOn(question.multiple)) {
    // With nothing stored, the single control starts on an empty file record.
    model.set({ data: null, _data: files.at(0) ?? recordOf('Core.File') }, { silent: true });
    const control = new FileSingleField({ ...options, fieldId, selectField: false });
    // The single value is wrapped in a list, and no value becomes [], so the answer has the same
    // shape in both modes.
    return { views: [control], answer: () => rowsOf(control.value ? [control.value] : []) };
  }
  model.set({ data: null, _data: files }, { silent: true });
  // The ids differ by mode: CoreQuestion12 becomes CoreQuestionMultiple12.
  const control = new FileMultipleFieldUpload({
    ...options,
    fieldId: fieldId.replace('CoreQuestion', 'CoreQuestionMultiple'),
    fieldClass: options.fieldClass?.replace('core-question-', 'core-question-multiple'),
  });
  return { views: [control], answer: () => rowsOf(control.value) };
});
