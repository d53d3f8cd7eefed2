export { CorvantaMainPostsTilePostsSidePanelView, type ComposerOptions, type Outcome } from './composer';
export { newPost } from './drafts';
