import { config } from './config';

const levels = ['trace', 'debug', 'info', 'warn', 'error', 'off'] as const;
type Level = Exclude<(typeof levels)[number], 'off'>;

export type Logger = { [L in Level]: (message: string, detail?: unknown) => void };

const loggers = new Map<string, Logger>();

/** Names are dotted and begin with "VESKA". Never log a password, a token or a whole request: on a phone the lines are kept. */
export function getLogger(name: string) {
  if (!loggers.has(name)) {
    const at =
      (level: Level) =>
      (message: string, ...detail: unknown[]) =>
        write(level, name, message, detail);
    loggers.set(name, { trace: at('trace'), debug: at('debug'), info: at('info'), warn: at('warn'), error: at('error') });
  }
  return loggers.get(name)!;
}

let isStarted = false;
/** Nothing is written before the application starts. */
export const startLogging = () => {
  isStarted = true;
};

function write(level: Level, name: string, message: string, detail: unknown[]) {
  if (!isStarted || !name.startsWith('VESKA') || levels.indexOf(level) < levels.indexOf(config.logLevel)) return;
  // The console's own `trace` would print a stack under every line.
  console[level === 'trace' ? 'debug' : level](`${new Date().toISOString()} ${level.toUpperCase()} ${name} - ${message}`, ...detail);
}
