/*
 * Turns the classes that an extension exports into flat registry entries, each with a global id
 * made of the extension id and a local one. Block classes and module methods go through one shared
 * set of claimed ids in collectExtensionBlocks, while schedule strategies are gathered separately
 * in a map of their own. Nothing is registered here: both collectors return a plain list, or throw
 * at the first id that clashes.
 */
import type { ExtensionModuleExports } from '@engine/types/extension'
import type { ScheduleStrategyEntry } from '@engine/types/schedule'
import type { BlockClass, ModuleClass } from '../../../sdk/declarations/extension'
import type { MethodDeclaration } from '../../../sdk/declarations/methods'
import {
  isBlockExtensionSubclass,
  isExtensionModuleSubclass,
  listExtensionMethods,
  listScheduleStrategies,
} from '../declarations/module-classes'

/**
 * Applied to block types only. Neither a capital, an underscore nor a slash passes, so the type
 * adds no further "/" to the global type: "choice-2" fits, "Choice" and "a/b" do not.
 */
const BLOCK_TYPE = /^[a-z0-9-]+$/

interface MethodEntryBase extends Pick<MethodDeclaration, 'title' | 'description' | 'schema' | 'inspectorLayout'> {
  extensionId: string
  /** The block type or method id. */
  localType: string
  /** The extension id and the local type, joined by "/": what a chapter calls. */
  globalType: string
  category?: string
  /**
   * Either true or absent, never false, because describe leaves the key out.
   */
  performanceSafe?: true
  hidden?: true
}

export interface BlockClassEntry extends MethodEntryBase {
  kind: 'class'
  ctor: BlockClass
}

export interface ModuleMethodEntry extends MethodEntryBase {
  kind: 'module-method'
  moduleCtor: ModuleClass
  def: MethodDeclaration
  returns?: MethodDeclaration['returns']
}

export type ExtensionMethodEntry = BlockClassEntry | ModuleMethodEntry

/** An extension's block classes, then its methods. The two share one set of ids; a repeated or malformed one throws. */
export function collectExtensionBlocks(extensionId: string, module: ExtensionModuleExports): ExtensionMethodEntry[] {
  // Made anew for each call, so two extensions may use the same local type; their global types
  // differ by the extension id.
  const claimed = new Set<string>()
  const claim = (localType: string, source: string) => {
    if (claimed.has(localType))
      throw new Error(`扩展 "${extensionId}" 内重复的方法/block type: ${localType}(来自 ${source})`)
    claimed.add(localType)
    return { extensionId, localType, globalType: `${extensionId}/${localType}` }
  }
  // Blocks claim their types before the methods do. If a block and a method share the id "choice",
  // the error therefore names the method, as class and property.
  const blocks = module.blocks.filter(isBlockExtensionSubclass).map((ctor): BlockClassEntry => {
    const type = blockTypeOf(ctor)
    // Only a null or undefined title falls back to the type; an empty one is kept.
    const title = String(ctor.title ?? type)
    return { kind: 'class', ...claim(type, ctor.name), ...describe(ctor), ctor, title, category: ctor.category }
  })
  const methods = module.modules.filter(isExtensionModuleSubclass).flatMap((moduleCtor) =>
    listExtensionMethods(moduleCtor).map(
      ({ localId, propertyName, def }): ModuleMethodEntry => ({
        kind: 'module-method',
        ...claim(localId, `${moduleCtor.name}.${propertyName}`),
        ...describe(def),
        moduleCtor,
        def,
        title: def.title,
        category: moduleCtor.meta?.category,
        returns: def.returns,
      }),
    ),
  )
  return [...blocks, ...methods]
}

function blockTypeOf(blockClass: BlockClass): string {
  // Without the fallback, a missing type would become the text "undefined", which the pattern
  // accepts.
  const type = String(blockClass.type ?? '')
  if (!type) throw new Error(`BlockExtension "${blockClass.name}" 缺少 static type`)
  if (!BLOCK_TYPE.test(type)) throw new Error(`BlockExtension "${blockClass.name}" 的 type 必须只包含 a-z、0-9、-`)
  return type
}

/**
 * Spreading false adds no key, so a flag appears in the entry only if it is exactly true.
 */
function describe({ description, schema, inspectorLayout, performanceSafe, hidden }: BlockClass | MethodDeclaration) {
  return {
    description,
    schema,
    inspectorLayout,
    ...(performanceSafe === true && { performanceSafe }),
    ...(hidden === true && { hidden }),
  }
}

/** Strategy ids are apart from method ids. One that occurs twice in the extension throws. */
export function collectScheduleStrategies(
  extensionId: string,
  module: ExtensionModuleExports,
): ScheduleStrategyEntry[] {
  // A map keeps insertion order, so strategies come out in the order of the modules and of the
  // strategies listed for each.
  const entries = new Map<string, ScheduleStrategyEntry>()
  for (const moduleCtor of module.modules) {
    for (const { localId, def } of listScheduleStrategies(moduleCtor)) {
      // Has to come before the set call, which would silently replace the earlier strategy.
      if (entries.has(localId)) throw new Error(`扩展 "${extensionId}" 内重复的调度策略 id: ${localId}`)
      const { title, description } = def
      entries.set(localId, {
        extensionId,
        localId,
        globalType: `${extensionId}/${localId}`,
        title,
        description,
        moduleCtor,
        def,
      })
    }
  }
  return [...entries.values()]
}
