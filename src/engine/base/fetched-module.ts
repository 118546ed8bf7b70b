/** A module that only some games need, for callers that cannot wait: fetched ahead of them, it is there at once. */
export class FetchedModule<Module> {
  private module: Module | undefined

  constructor(private readonly importModule: () => Promise<Module>) {}

  async fetch(): Promise<Module> {
    this.module ??= await this.importModule()
    return this.module
  }

  get(): Module {
    if (!this.module) throw new Error('A module is used that was not fetched.')
    return this.module
  }
}
