/** Handlers by the event's name, which a blank and a selector may follow: "click .remove". */
export interface Handlers {
  [event: string]: (event: Event) => void;
}

export function bindHandlers(element: HTMLElement, handlers: Handlers = {}) {
  for (const [key, handle] of Object.entries(handlers)) {
    const [name = '', selector] = key.split(/ (.+)/);
    element.addEventListener(name, event => {
      if (!selector || (event.target instanceof Element && event.target.closest(selector))) handle(event);
    });
  }
}
