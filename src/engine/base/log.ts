/** Arguments that are costly to build come as a function, which is called only if the line is written. */
type LazyLine = () => string | readonly unknown[]

interface Logger {
  /** Written only in verbose mode. On hot paths pass a function, so that no text is built otherwise. */
  debug(line: string | LazyLine, ...details: unknown[]): void
  warn(message: string, ...details: unknown[]): void
  error(message: string, ...details: unknown[]): void
}

let verbose = false

/** The console is the page's, so this switch is too. A project's `debug` setting turns it on. */
export function setVerboseLogging(on: boolean): void {
  verbose = on
}

/** For reports that need more of the console than a line, or that cost something to gather. */
export function isVerboseLogging(): boolean {
  return verbose
}

/** `prefix` is written before every message, brackets included: "[Engine]". Without one, messages stand alone. */
export function createLogger(prefix?: string): Logger {
  const lead = (message: unknown) => (prefix ? `${prefix} ${String(message)}` : message)
  return {
    debug(line, ...details) {
      if (!verbose) return
      const built = typeof line === 'function' ? line() : line
      const [message, ...rest] = typeof built === 'string' ? [built] : built
      console.log(lead(message), ...rest, ...details)
    },
    warn: (message, ...details) => console.warn(lead(message), ...details),
    error: (message, ...details) => console.error(lead(message), ...details),
  }
}
