/** What `perEngine` needs of an engine. */
export interface StateOwner {
  onDestroy(disposer: () => void): unknown
}

/**
 * State for free functions that have only the engine in hand; a sub-system or host keeps its state in its own fields.
 * Returns the look-up, which creates an engine's state on first use. When the engine is destroyed the state is handed
 * to `dispose` and forgotten, and later look-ups get an empty state that is not kept.
 */
export function perEngine<State extends object, Engine extends StateOwner = StateOwner>(
  create: (engine: Engine) => State,
  dispose?: (state: State) => void,
): (engine: Engine) => State {
  const states = new WeakMap<Engine, State>()
  return (engine) => {
    const known = states.get(engine)
    if (known) return known
    const state = create(engine)
    states.set(engine, state)
    engine.onDestroy(() => {
      states.delete(engine)
      dispose?.(state)
    })
    return state
  }
}
