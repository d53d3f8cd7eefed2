/*
 * Refuses to remove a general manager, and hands the portfolios of any other manager on before the
 * account goes.
 */
import { listOf, type RecordOf } from '../../../lib/data';
import { compareIds } from '../../../lib/entity';
import { alert } from '../../../lib/views';
import { MemberForm } from '../../management';
import { destroyWithMember } from '../../records/leaving';

type Manager = RecordOf<'Corvanta.PropertyManager'>;

/** A property manager's account. Its removal leaves no portfolio without a manager. */
export class PropertyManagerForm extends MemberForm<Manager> {
  private readonly portfolios = listOf('Corvanta.Portfolio');

  /**
   * Has to run before `remove`, which reads the portfolios fetched here; with an empty list it
   * would hand none on.
   */
  async preDestroy(manager: Manager) {
    await this.portfolios.fetch();
    const isGeneralManager = this.portfoliosNaming(manager, 'general_manager_id').length > 0;
    if (isGeneralManager) await alert('You cannot delete Property Managers who are also General Managers.');
    return !isGeneralManager;
  }

  async remove(manager: Manager) {
    // One after another, and before the account is destroyed: if an update fails, the error ends
    // the removal and the manager is still there.
    for (const portfolio of this.portfoliosNaming(manager, 'property_manager_id')) {
      await portfolio.update({ property_manager_id: portfolio.get('general_manager_id') });
    }
    await destroyWithMember(manager, { deleteUser: true });
  }

  private portfoliosNaming({ id }: Manager, key: 'general_manager_id' | 'property_manager_id') {
    return this.portfolios.models.filter(portfolio => compareIds(portfolio.get(key), id));
  }
}
