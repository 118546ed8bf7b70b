/**
 * The files of the extension's own folder. A path is relative to that folder, such as "assets/map.png", without a
 * leading "./". A path that could lead out of the folder throws.
 */
export interface ExtensionResourceAPI {
  /** Returns the address of a file, for an image's `src` or for `fetch`. */
  url(path: string): string
  /** Imports a script file as an ES module. */
  importModule(path: string): Promise<unknown>
  /** Starts a worker from a script file. It is a module worker unless `type` is "classic". */
  createWorker(path: string, options?: WorkerOptions): Worker
}
