export { createPost, type PostFormOptions } from './create-post';
export { imageResize } from './image-resize';
