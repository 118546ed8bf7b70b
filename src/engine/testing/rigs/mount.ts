import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { onTestFinished } from 'vitest'

/** Puts components on the page for the length of the test. Each drawing is done when the call returns. */
export function mount(content: ReactNode) {
  const host = document.body.appendChild(document.createElement('div'))
  const root = createRoot(host)
  onTestFinished(() => {
    root.unmount()
    host.remove()
  })
  const draw = (next: ReactNode) => flushSync(() => root.render(next))
  const find = (selector: string) => {
    const element = host.querySelector<HTMLElement>(selector)
    if (!element) throw new Error(`Nothing matches ${selector}`)
    return element
  }
  draw(content)
  return { host, draw, find }
}
