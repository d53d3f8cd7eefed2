import { emptyState, View } from '../../../../lib/views';
import type { AddFormOptions, DetailsOptions, Guardian, Place, Resident, RowFormOptions } from '../given';

class Unavailable<Options extends object> extends View<Options> {
  override template() { return emptyState({ text: 'This form is not available yet.' }); }
}

export class ResidentEditForm extends Unavailable<RowFormOptions<Resident>> {}
export class GuardianEditForm extends Unavailable<RowFormOptions<Guardian>> {}
export class SignInForm extends Unavailable<RowFormOptions<Resident>> {}
export class ResidentAddForm extends Unavailable<AddFormOptions<Resident>> {}
export class GuardianAddForm extends Unavailable<AddFormOptions<Guardian>> {}
export class ImportTab extends Unavailable<Place> {}
export class ResidentDetailsPage extends Unavailable<DetailsOptions> {}
