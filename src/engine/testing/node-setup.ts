import { vi } from 'vitest'

// Stubs are taken back before each test, so the last one of a file would still stand while the next file is imported.
vi.unstubAllGlobals()

// The renderer library reads the user agent while it is imported, and Node has a `navigator` only from version 21 on.
if (!('navigator' in globalThis)) Reflect.set(globalThis, 'navigator', { userAgent: 'node' })

// Making a filter asks a canvas for the shader precision. One without a context is enough.
const { DOMAdapter } = await import('pixi.js')
DOMAdapter.set(Object.assign(Object.create(DOMAdapter.get()), { createCanvas: () => ({ getContext: () => null }) }))
