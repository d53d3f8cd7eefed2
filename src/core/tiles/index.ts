// The shelves that a first screen needs. All others stand in late.ts.
export * as pages from './pages';
export * as people from './people';
