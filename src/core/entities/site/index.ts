// What the app asks for at its start. The rest of the shelf stands in late.ts.
export * from './plugin';
