/*
 * Recognises the module and block classes of an extension, completes their static members and
 * lists the methods and schedule strategies they declare. Both listings go through
 * `ownDeclarations`, which settles the ids, and then throw on a repeated one. They read the
 * declarations straight from the class, so they do not need `normalizeModuleClass` to have run.
 */
import { createLogger } from '@engine/base/log'
import type { BlockClass, ModuleClass } from '../../../sdk/declarations/extension'
import { isMethodDeclaration, type MethodDeclaration } from '../../../sdk/declarations/methods'
import { isSettingsDeclaration } from '../../../sdk/declarations/settings'
import { isStrategyDeclaration, type StrategyDeclaration } from '../../../sdk/declarations/strategies'
import { deriveUIId } from '../screens/ui-class'

const log = createLogger('[extension-loader]')

/**
 * Anchored at both ends, so the whole id must fit and cannot be empty.
 */
const STRATEGY_ID = /^[a-z0-9-]+$/

interface ListedDeclaration<Declaration> {
  localId: string
  propertyName: string
  def: Declaration
}

/** The two base classes carry `extensionKind`, so every class derived from them inherits it. */
function isClassOfKind(value: unknown, kind: 'module' | 'block'): boolean {
  // The type is tested first because `Reflect.get` throws on a value that is not an object.
  return typeof value === 'function' && Reflect.get(value, 'extensionKind') === kind
}

export function isExtensionModuleSubclass(value: unknown): value is ModuleClass {
  return isClassOfKind(value, 'module')
}

export function isBlockExtensionSubclass(value: unknown): value is BlockClass {
  return isClassOfKind(value, 'block')
}

/** Fills the statics that follow from `meta` and `settings`. What the class has already is never replaced. */
export function normalizeModuleClass(moduleClass: ModuleClass): void {
  const { id, label, autonomous, supportsSlot, hidden } = moduleClass.meta ?? {}
  // The class name is the last resort: `TownPanel` becomes `town-panel`.
  moduleClass.uiId ??= id ?? deriveUIId(moduleClass.name)
  // Without the test for undefined, the assignment would create a static that holds undefined.
  if (label !== undefined) moduleClass.label ??= label
  if (autonomous !== undefined) moduleClass.autonomous ??= autonomous
  if (supportsSlot !== undefined) moduleClass.supportsSlot ??= supportsSlot
  if (isSettingsDeclaration(moduleClass.settings)) moduleClass.settingsSchema ??= moduleClass.settings.build
  if (hidden !== true) return
  moduleClass.hiddenInStudio ??= true
  // Reading the member back shows whether the default took hold. A static of another value, such
  // as false, was kept and leads to the warning.
  if (moduleClass.hiddenInStudio === true) return
  log.warn(`${moduleClass.uiId}（${moduleClass.name}）已有静态成员 hiddenInStudio，meta.hidden 未生效；请改名该成员。`)
}

export function listExtensionMethods(moduleClass: unknown): ListedDeclaration<MethodDeclaration>[] {
  if (typeof moduleClass !== 'function') return []
  const methods = ownDeclarations(moduleClass, isMethodDeclaration)
  const repeated = firstRepeatedId(methods)
  if (repeated !== undefined)
    throw new Error(`[listExtensionMethods] 类 "${moduleClass.name}" 中方法 id 重复: ${repeated}`)
  return methods
}

export function listScheduleStrategies(moduleClass: unknown): ListedDeclaration<StrategyDeclaration>[] {
  if (typeof moduleClass !== 'function') return []
  const strategies = ownDeclarations(moduleClass, isStrategyDeclaration)
  // Derived ids are tested like given ones, and a malformed id is reported before a repeated one.
  const malformed = strategies.find(({ localId }) => !STRATEGY_ID.test(localId))
  if (malformed) throw new Error(`[listScheduleStrategies] 策略 id 必须只包含 a-z、0-9、-: ${malformed.localId}`)
  const repeated = firstRepeatedId(strategies)
  if (repeated !== undefined)
    throw new Error(`[listScheduleStrategies] 类 "${moduleClass.name}" 中策略 id 重复: ${repeated}`)
  return strategies
}

/** A base class keeps its declarations to itself, or two classes of one extension would register the same ids. */
function ownDeclarations<Declaration extends { id?: string }>(
  moduleClass: object,
  isDeclaration: (value: unknown) => value is Declaration,
): ListedDeclaration<Declaration>[] {
  // `Object.entries` sees own enumerable members, which static fields are and methods written with
  // `static name() {}` are not. An id that is given is used unchanged; otherwise `sayHello` gives
  // `say-hello`.
  return Object.entries(moduleClass).flatMap(([propertyName, def]: [string, unknown]) =>
    isDeclaration(def) ? [{ localId: def.id ?? deriveUIId(propertyName), propertyName, def }] : [],
  )
}

function firstRepeatedId(listed: readonly { localId: string }[]): string | undefined {
  const ids = listed.map(({ localId }) => localId)
  // An id is repeated when its first position lies before the current one: in x, y, x the last has
  // index 2 but is first found at 0.
  return ids.find((id, index) => ids.indexOf(id) < index)
}
