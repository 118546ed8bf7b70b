import { isRecord } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'

type ExtensionParamValue = { kind: 'lit'; value: unknown } | { kind: 'var'; ref: string }
export type ExtensionParams = Record<string, ExtensionParamValue>

function isBareLiteral(value: unknown): boolean {
  return typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' || Array.isArray(value)
}

/** An authored parameter is a bare value or one of the two tagged forms; anything else is no parameter. */
function normalizeParamValue(raw: unknown): ExtensionParamValue | undefined {
  if (isBareLiteral(raw)) return { kind: 'lit', value: raw }
  if (!isRecord(raw)) return undefined
  if (raw.kind === 'var' && typeof raw.ref === 'string') return { kind: 'var', ref: raw.ref }
  if (raw.kind === 'lit' && (isBareLiteral(raw.value) || isRecord(raw.value))) return { kind: 'lit', value: raw.value }
  return undefined
}

export function normalizeActionParams(raw: unknown): ExtensionParams {
  if (!isRecord(raw)) return {}
  return Object.fromEntries(
    Object.entries(raw).flatMap(([name, authored]) => {
      const value = normalizeParamValue(authored)
      return value ? [[name, value]] : []
    }),
  )
}

/** The arguments of an extension method at this moment. A value in neither tagged form is passed as it is. */
export function resolveRuntimeExtensionParams(
  engine: QEVEngine,
  params: Readonly<Record<string, unknown>> = {},
): Record<string, unknown> {
  const resolve = (raw: unknown) => {
    const param = normalizeParamValue(raw)
    if (!param) return raw
    if (param.kind === 'lit') return param.value
    return engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue(param.ref.trim())
  }
  return Object.fromEntries(Object.entries(params).map(([name, raw]) => [name, resolve(raw)]))
}
