/*
 * Builds the form for a link's text, address, classes and flags. The caller supplies the model to
 * edit and the function that stores it.
 */
import { Form } from '../../../../lib/controls';
import type { Link } from '../../../menus/link-tree';

export function editLinkForm(model: Link, save: (draft: Link) => unknown) {
  // A text of blanks alone is refused like an empty one, as trim() leaves nothing of it.
  model.checks = ({ text }) => (text?.trim() ? undefined : { text: 'Text/Name is required' });
  // The address of a link that stands for a page can be read here but not changed.
  return new Form({
    model,
    formId: 'CoreSupermenuLink',
    fields: {
      text: { label: 'Text/Name', placeholder: 'The text/name you see in the menu', required: true },
      css_class: { label: 'CSS Classes (optional)', placeholder: 'Any additional CSS classes for the menu link' },
      url: {
        label: 'URL',
        placeholder: 'The URL the link goes to (can be relative or absolute)',
        readonly: !!model.get('page_id'),
        width: '',
      },
      collapse_child: { label: 'Collapse Child', width: 'medium-4' },
      sub_menu: { label: 'Has Sub Menu', width: 'medium-4' },
      changeable: { label: 'Is the link changeable', width: 'medium-4' },
      change_view_event: {
        label: 'Event triggered when need to change link view',
        placeholder: 'Define the event listen to change the view content',
        width: '',
      },
    },
    save,
  });
}
