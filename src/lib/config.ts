/** What the hosting page says before anything starts. */
export interface Config {
  /** The phone app, as opposed to a page of the web portal. */
  isApp: boolean;
  /** An administration page: records are served from their administration addresses. */
  isBackend: boolean;
}

export const config: Config = { isApp: false, isBackend: false };

export const configure = (given: Partial<Config>) => Object.assign(config, given);
