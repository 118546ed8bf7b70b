import { createContext, use, useEffect, useEffectEvent } from 'react'

/** Returns true when it used the key. */
type EscapeHandler = () => boolean

/** Who is asked about Escape inside one modal screen before the screen itself is, the newest first. */
export class EscapeStack {
  private handlers: readonly EscapeHandler[] = []

  push(handler: EscapeHandler): () => void {
    this.handlers = [handler, ...this.handlers]
    return () => {
      this.handlers = this.handlers.filter((other) => other !== handler)
    }
  }

  handle(): boolean {
    return this.handlers.some((handler) => handler())
  }
}

export const EscapeStackContext = createContext<EscapeStack | null>(null)

/** For an open list or an enlarged picture that Escape should close before it closes the modal around it. */
export function useEscapeHandler(handler: EscapeHandler, enabled = true): void {
  const stack = use(EscapeStackContext)
  const onEscape = useEffectEvent(handler)
  useEffect(() => (enabled ? stack?.push(() => onEscape()) : undefined), [stack, enabled])
}
