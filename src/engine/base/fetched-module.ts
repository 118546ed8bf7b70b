import { importChecked } from './late-code'

/**
 * A module that only some games need. Fetched ahead, it is there at once for callers that cannot wait. After a failure
 * the next fetch tries again.
 */
export class FetchedModule<Module> {
  private module: Module | undefined

  constructor(private readonly importModule: () => Promise<Module>) {}

  async fetch(): Promise<Module> {
    this.module ??= await importChecked(this.importModule)
    return this.module
  }

  /** Returns undefined before the module has arrived. */
  peek(): Module | undefined {
    return this.module
  }

  get(): Module {
    if (!this.module) throw new Error('A module is used that was not fetched.')
    return this.module
  }
}
