import { createLogger } from './log'
import { getOrCreate } from './maps'

const log = createLogger('[Engine]')

const SILENT_MEMBERS = new Set<PropertyKey>(['initialize', 'destroy'])

/**
 * Holds the place of something that is not built yet, and says its name: silent when initialised or destroyed, one
 * warning for each other member called. `answers` are for the members whose empty form is already right.
 */
export function placeholder<Api extends object>(name: string, answers?: NoInfer<Partial<Api>>): Api
export function placeholder(name: string, answers: object = {}): object {
  const members = new Map<string, () => void>()
  return new Proxy(answers, {
    get(target, key) {
      // A `then` would make the placeholder a promise that never settles.
      if (key in target || typeof key === 'symbol' || key === 'then') return Reflect.get(target, key)
      return getOrCreate(members, key, () => warnOnce(name, key))
    },
  })
}

function warnOnce(name: string, member: string): () => void {
  let silent = SILENT_MEMBERS.has(member)
  return () => {
    if (!silent) log.warn(`${name} 尚未实现，已忽略调用: ${member}`)
    silent = true
  }
}
