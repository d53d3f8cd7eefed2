export { CorvantaMainPostsTilePostsSidePanelView, type ComposerOptions, type Outcome } from './composer';
export { newPost, problemsOf } from './drafts';
