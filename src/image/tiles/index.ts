export { ImageTile } from './image/definition';
