import { DatePicker } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';

export default questionScreens(({ options }) => ({
  // Here weeks begin on Sunday, whatever the product's own screens do.
  views: [new DatePicker({ ...options, dateFormat: 'dd-mm-yyyy', weekStart: 0, disableKeyPress: true })],
}));
