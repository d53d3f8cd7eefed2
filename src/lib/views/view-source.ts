import { View, type AnyView } from './view';

/** How a screen says which view it wants: by its class, or by a function that makes one. */
export type ViewSource<Given extends unknown[] = []> = (new (...given: Given) => AnyView) | ((...given: Given) => AnyView);

export const buildView = <Given extends unknown[]>(source: ViewSource<Given>, ...given: Given) =>
  isViewClass(source) ? new source(...given) : source(...given);

const isViewClass = <Given extends unknown[]>(source: ViewSource<Given>): source is new (...given: Given) => AnyView =>
  source.prototype instanceof View;
