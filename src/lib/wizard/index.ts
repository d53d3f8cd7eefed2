export { WizardRightCollectionView, WizardRightLayoutView, WizardSubTasksCollectionView } from './lists';
export type { Slide, WizardOptions } from './options';
export { WizardProgressionView } from './progression';
export { WizardTaskCollectionView, WizardTaskLayoutView } from './tasks';
export { WizardView } from './wizard';
