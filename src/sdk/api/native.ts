/** The built-in modules of the desktop shell. Which ones exist is up to the shell. */
export interface NativeNodeAPI {
  /** Returns a module such as "node:path". Throws for a name without "node:", and where there is no native access. */
  require(specifier: string): unknown
  /** The same as a promise, which rejects where `require` throws. */
  import(specifier: string): Promise<unknown>
}

/**
 * Access to the player's computer. It exists only in the desktop shell, not in a browser or on Android, and a
 * workshop extension also needs "native.node" among the `permissions` of its manifest.
 */
export interface NativeAPI {
  /** Loads "node:" modules. */
  readonly node: NativeNodeAPI
}
