export { CorvantaMainPostsTilePostsSidePanelView, type ComposerOptions } from './composer';
export { newPost } from './drafts';
