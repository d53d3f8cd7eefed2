export * from './file';
export * from './file-group';
export * from './image';
export * from './image-group';
