import { unlessFailing } from '@engine/base/errors'
import { getOrCreate } from '@engine/base/maps'
import { perEngine } from '@engine/base/per-engine'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionSaveSchema } from '@engine/types/extension'
import type { SaveAccessor } from '../../../sdk/declarations/save'
import { cloneParamValue } from '../methods/param-defaults'
import {
  assertSaveSchema,
  injectSaveSchemaDefaults,
  registerSaveSchemaPersistence,
  saveFieldVariableName,
  saveSchemaLabel,
} from './save-schema'

export interface ExtensionSaveOptions {
  /** Whether writes are part of restoring a save. A function is asked at every write. */
  restoreReplay?: boolean | (() => boolean)
}

/** By extension id, the schemas already checked and declared. A replay makes a proxy for each of its method calls. */
const declaredSchemasOf = perEngine(() => new Map<string, Map<unknown, ExtensionSaveSchema>>())

/** Makes the `save` member of one extension instance. Throws for an invalid schema. */
export function setupExtensionSave(
  engine: QEVEngine,
  extensionId: string,
  saveSchema: unknown,
  { restoreReplay = false }: ExtensionSaveOptions = {},
): SaveAccessor {
  if (saveSchema === undefined || saveSchema === null) return undeclaredSave(extensionId)
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const declared = getOrCreate(declaredSchemasOf(engine), extensionId, () => new Map())
  const schema = getOrCreate(declared, saveSchema, () => {
    assertSaveSchema(saveSchema, saveSchemaLabel(extensionId))
    registerSaveSchemaPersistence(variables, extensionId, saveSchema)
    return saveSchema
  })
  injectSaveSchemaDefaults(variables, extensionId, schema)

  // The field's type is the author's word: a variable can hold anything that the story put there.
  function get<Value>(field: string): Value
  function get(field: string): unknown {
    // An extension may reset the shared variables while its screen, and with it this proxy, stays open.
    const value = variables.getValue(saveFieldVariableName(extensionId, field))
    return value === undefined ? cloneParamValue(schema[field]?.default) : value
  }

  return {
    get,
    set(field, value) {
      const name = saveFieldVariableName(extensionId, field)
      const isRestoring = typeof restoreReplay === 'function' ? unlessFailing(restoreReplay) : restoreReplay
      if (isRestoring) variables.setValueFromRestoreReplay(name, value)
      else variables.setValue(name, value)
    },
    useValue() {
      throw new Error('this.save.useValue 不可用,请改用 this.save.get 和 this.save.set')
    },
  }
}

function undeclaredSave(extensionId: string): SaveAccessor {
  const refuse = (): never => {
    throw new Error(
      `扩展 ${extensionId} 未声明 saveSchema,this.save 不可用。请让扩展类继承 Extension.withSave(defineSave({...}))`,
    )
  }
  return { get: refuse, set: refuse, useValue: refuse }
}
