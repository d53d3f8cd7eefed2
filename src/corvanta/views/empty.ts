/*
 * Shows the library's shared empty state inside an element that carries this view's own class.
 */
import { emptyState, View } from '../../lib/views';

export class GenericEmptyView extends View {
  static override className = 'veska-corvanta-empty_view';
  override template() {
    return emptyState();
  }
}
