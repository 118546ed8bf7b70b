/*
 * Turns the notices of several sub-systems into named events that carry no data. A notice ends in
 * `raise`, which runs the listeners that `subscribe` has gathered under the name. Other holders of
 * the instance may raise events too, as the flow does on entering a fragment.
 */
import { listenTo } from '@engine/base/event-emitter'
import { Listeners } from '@engine/base/listeners'
import { getOrCreate } from '@engine/base/maps'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SDKEventName } from '../../../sdk/api/context'
import type { ChangeSource } from './use-reading'

/** The events that extensions follow. Listeners run in the order of subscribing, and none outlives the engine. */
export class ContextEvents {
  private readonly listeners = new Map<string, Listeners>()

  constructor(engine: QEVEngine) {
    // Drops whatever the sub-system passes along; a listener has to read the new state itself.
    const raising = (event: SDKEventName) => () => this.raise(event)
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    // The instance is its own key, and the `off` below needs the same one.
    history.on({ key: this, callback: raising('history:changed') })
    const removers = [
      listenTo(dialogue, 'line', raising('dialogue:changed')),
      listenTo(dialogue, 'hidden', raising('dialogue:changed')),
      listenTo(engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem), 'run-start', raising('runtime:started')),
      listenTo(engine.getSubSystem(QEVEngineSubSystem.ConfigSystem), 'update', raising('config:changed')),
      engine.getSubSystem(QEVEngineSubSystem.VariableSystem).onChange(raising('variable:changed')),
      () => history.off(this),
      () => this.listeners.clear(),
    ]
    for (const remove of removers) engine.onDestroy(remove)
  }

  /**
   * A list is created with its first subscriber. The returned function removes only this listener.
   */
  subscribe(event: string, listener: () => void): () => void {
    // All extensions share these lists, and the hooks of the system screens are in them too.
    const create = () => new Listeners(`[sdk-context] "${event}" 的监听器抛错`)
    return getOrCreate(this.listeners, event, create).add(listener)
  }

  source(event: SDKEventName): ChangeSource {
    return (listener) => this.subscribe(event, listener)
  }

  raise(event: SDKEventName): void {
    // An event that nobody has subscribed to has no list, and raising it does nothing.
    this.listeners.get(event)?.notify()
  }
}
