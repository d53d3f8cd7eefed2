export type { SuperWizardOptions } from './options';
export { _initializeSlides, SlideCollection, type Slide } from './slides';
export { _WizardButtonsView, _WizardFinishView, _WizardInvalidSlideView, _WizardProgressView } from './parts';
export { _WizardView, Wizard } from './wizard';
