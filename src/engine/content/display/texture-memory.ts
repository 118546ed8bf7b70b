import type { EngineConfig } from '@engine/types/engine-config'

/** The preloader and the texture cache must agree on this: the one loads only the window that the other keeps. */
export function hasLittleTextureMemory({ androidTextureVariants }: EngineConfig): boolean {
  return Boolean(androidTextureVariants) || /android/i.test(globalThis.navigator?.userAgent ?? '')
}
