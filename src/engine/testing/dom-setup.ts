import { TOAST_CONTAINER_ID } from '@engine/ui/components/toast'
import { beforeEach } from 'vitest'

// Test files share one page.
document.head.replaceChildren()
document.body.replaceChildren()

// The test before may have left a notice.
beforeEach(() => document.getElementById(TOAST_CONTAINER_ID)?.remove())

// From version 25 on, Node has a `localStorage` of its own, which hides the page's.
const { localStorage } = Reflect.get(globalThis, 'jsdom').window
Object.defineProperty(globalThis, 'localStorage', { configurable: true, value: localStorage })
