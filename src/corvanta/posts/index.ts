export { createPost } from './create-post';
export { imageResize } from './image-resize';
