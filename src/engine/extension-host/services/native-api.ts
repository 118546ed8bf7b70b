/*
 * Decides whether an extension can load Node's built-in modules. Extensions share one of two
 * frozen objects, which differ only in the loader behind require and import.
 */
import { tryGetDesktopShell } from '@engine/application/host/desktop-shell'
import type { ExtensionRecord } from '@engine/types/extension'
import type { NativeAPI } from '../../../sdk/api/native'

const NATIVE_NODE_CAPABILITY = 'native.node'

const BUILT_IN_SPECIFIER = /^node:./

/**
 * Relies on hoisting: nativeAPIOver and refuse must stay function declarations, since this runs
 * while the module loads.
 */
export const UNAVAILABLE_NATIVE_API = nativeAPIOver(refuse)

const FULL_NATIVE_API = nativeAPIOver((specifier) => {
  if (typeof specifier !== 'string' || !BUILT_IN_SPECIFIER.test(specifier)) {
    throw new Error(
      `[ctx.native.node] 只允许加载显式 node: 内置模块，收到 "${specifier}"。其他模块请打包进扩展自己的程序。`,
    )
  }
  return (tryGetDesktopShell() ?? refuse()).loadNodeModule(specifier)
})

export function createScopedNativeAPI(record?: Pick<ExtensionRecord, 'source' | 'manifest'> | null): NativeAPI {
  if (!record || !tryGetDesktopShell()) return UNAVAILABLE_NATIVE_API
  // Only market extensions need the permission, and a missing list counts as not having it.
  const isPermitted = record.source !== 'market' || record.manifest.permissions?.includes(NATIVE_NODE_CAPABILITY)
  return isPermitted ? FULL_NATIVE_API : UNAVAILABLE_NATIVE_API
}

function nativeAPIOver(load: (specifier: string) => unknown): NativeAPI {
  // The async wrapper turns a throw from load into a rejection.
  return Object.freeze({ node: Object.freeze({ require: load, import: async (specifier: string) => load(specifier) }) })
}

function refuse(): never {
  throw new Error(
    '[ctx.native.node] 当前扩展没有原生能力。本地扩展可在桌面端直接使用；创意工坊版本需要发布资质，且每个版本都须经过审核。',
  )
}
