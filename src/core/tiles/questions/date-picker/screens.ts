import { DatePicker } from '../../../../lib/controls';
import { questionScreens } from '../../../../lib/questions';

export default questionScreens(({ options }) => ({
  views: [new DatePicker({ ...options, dateFormat: 'dd-mm-yyyy', disableKeyPress: true })],
}));
