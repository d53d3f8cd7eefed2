export { createPost } from './create-post';
export { shrinkFeatureImage } from './image-resize';
