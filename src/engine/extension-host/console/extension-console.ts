import { getOrCreate } from '@engine/base/maps'
import { CAPTURED_LEVELS, type ExtensionLogLevel, extensionLog } from './extension-log'
import { formatLogArguments } from './format-log'

/** In the symbol registry, so that a program finds the bridge without importing anything. */
const BRIDGE_SYMBOL_KEY = '@quorsa/studio/extension-console'

/** The page's, like the console that they stand in front of. */
const consoles = new Map<string, Console>()

function installExtensionConsoleBridge(): void {
  Reflect.set(globalThis, Symbol.for(BRIDGE_SYMBOL_KEY), { create: createExtensionConsole })
}

/** Declares a program's own `console`. It has no line feed, so the program's lines keep their numbers. */
export function createExtensionConsolePreamble(extensionId: string): string {
  installExtensionConsoleBridge()
  return `const console = globalThis[Symbol.for("${BRIDGE_SYMBOL_KEY}")].create(${JSON.stringify(extensionId)});`
}

/** Looks like the page's console and forwards to it; calls of the five levels are also kept in the extension's log. */
export function createExtensionConsole(extensionId: string): Console {
  return getOrCreate(consoles, extensionId, () => {
    const levels = Object.fromEntries(CAPTURED_LEVELS.map((level) => [level, capturing(extensionId, level)]))
    return new Proxy(Object.assign(Object.create(console), levels), { get: ownOrPageMember })
  })
}

function capturing(extensionId: string, level: ExtensionLogLevel) {
  return (...values: unknown[]) => {
    // The page's console gets texts too: it would keep the values themselves alive.
    const texts = formatLogArguments(values)
    try {
      console[level](...texts)
    } finally {
      extensionLog.add(extensionId, level, texts.join(' '))
    }
  }
}

function ownOrPageMember(own: object, name: string | symbol): unknown {
  if (Object.hasOwn(own, name)) return Reflect.get(own, name)
  const member: unknown = Reflect.get(console, name)
  return typeof member === 'function' ? member.bind(console) : member
}
