export * from './addresses';
export * from './content';
export * from './file-types';
export * from './images';
export * from './photo-notes';
export * from './picked';
