import { ownValue } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionManifest } from '@engine/types/extension'
import type { DatabaseAPI, DatabaseCollection } from '../../../sdk/api/database'
import { createCollectionAPI, type DatabaseCollectionBinding } from './collection'
import {
  createMemoryDatabaseOverlayStore,
  createVariableDatabaseOverlayStore,
  type DatabaseOverlayStore,
} from './overlay-store'
import type { ProjectDatabase } from './project-database'
import { validateDatabaseDocument } from './validation'

/** `method` names the method whose run gets the tables, for a load has to run it again. */
export type ScopedDatabaseFactory = (extensionId: string, method?: string) => DatabaseAPI

interface DatabaseBindingResolver {
  /** Throws for an alias that leads to no collection. */
  resolve(extensionId: string, alias: string): DatabaseCollectionBinding
}

type DeclaringManifest = Pick<ExtensionManifest, 'id' | 'dataDependencies'>

function createScopedDatabaseFactory(
  resolver: DatabaseBindingResolver,
  store: DatabaseOverlayStore = createMemoryDatabaseOverlayStore(),
): ScopedDatabaseFactory {
  return (extensionId, method) => {
    // `Fields` is the author's word for what the table holds; only the table's schema is checked.
    function collection<Fields extends object>(alias: string): DatabaseCollection<Fields>
    function collection(alias: string): DatabaseCollection {
      const name = alias.trim()
      if (!name) throw new Error('[database] dependency alias 不能为空')
      return createCollectionAPI(resolver.resolve(extensionId, name), store, method)
    }
    return { collection }
  }
}

/** Make one for each engine: it holds the changes of "session" tables. */
export function createPlayerScopedDatabaseFactory(
  database: ProjectDatabase,
  findManifest: (extensionId: string) => DeclaringManifest | undefined,
  engine: Pick<QEVEngine, 'getSubSystem'>,
): ScopedDatabaseFactory {
  const store = createVariableDatabaseOverlayStore(
    engine.getSubSystem(QEVEngineSubSystem.VariableSystem),
    engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem),
  )

  function resolve(extensionId: string, alias: string): DatabaseCollectionBinding {
    const manifest = findManifest(extensionId)
    if (!manifest) throw new Error(`[database] 找不到扩展 ${extensionId}`)
    const dependency = ownValue(manifest.dataDependencies, alias)
    if (!dependency) throw new Error(`[database] 扩展 ${manifest.id} 未在 manifest.dataDependencies 声明 "${alias}"`)
    const key = ownValue(ownValue(database.bindings, extensionId), alias)
    const collection = key && ownValue(database.collections, key)
    if (!key || !collection) throw new Error(`[database] 扩展 ${extensionId} 的依赖别名 "${alias}" 尚未绑定 collection`)
    return {
      key,
      access: dependency.access ?? 'read',
      runtimePolicy: collection.runtimePolicy,
      readSource: () => collection.documents,
      validateDocument(document) {
        const [issue] = validateDatabaseDocument(document, collection.schema)
        if (issue) throw new Error(`[database] 文档校验失败：${issue.path} ${issue.message}`)
      },
    }
  }

  return createScopedDatabaseFactory({ resolve }, store)
}
