/** `Events` maps each name to its argument list. Unlike `QEVEventEmitter`, a handler's failure reaches the sender. */
export class NanoEvent<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly handlers: { [Name in keyof Events]?: readonly ((...args: Events[Name]) => void)[] } =
    Object.create(null)

  on<Name extends keyof Events>(name: Name, handler: (...args: Events[Name]) => void): () => void {
    this.handlers[name] = [...(this.handlers[name] ?? []), handler]
    return () => {
      this.handlers[name] = this.handlers[name]?.filter((other) => other !== handler)
    }
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const handler of this.handlers[name] ?? []) handler(...args)
  }
}
