import { log } from './log'

/** A member of the context that the player offers without an effect. It says so once, for the extension's author. */
export function inertMember(name: string): () => void {
  let hasWarned = false
  return () => {
    if (!hasWarned) log.warn(`${name} 在播放器中不起作用，已忽略`)
    hasWarned = true
  }
}
