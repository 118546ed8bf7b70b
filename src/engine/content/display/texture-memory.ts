import type { EngineConfig } from '@engine/types/engine-config'
import { readLooseNumber } from '../read'

const BYTES_PER_PIXEL = 4
const BUDGET_BYTES_PER_GIGABYTE = 64 * 2 ** 20
/** For browsers that do not tell: what an older computer has. */
const ASSUMED_GIGABYTES = 4

/** Devices on which a picture goes as soon as nobody needs it. */
export function hasLittleTextureMemory({ androidTextureVariants }: EngineConfig): boolean {
  return Boolean(androidTextureVariants) || /android/i.test(globalThis.navigator?.userAgent ?? '')
}

/**
 * How much decoded pictures may take in all. The preloader and the texture cache must agree on this: the one loads no
 * more ahead than the other can keep.
 */
export function textureMemoryBudget(config: EngineConfig): number {
  if (hasLittleTextureMemory(config)) return 0
  const { navigator } = globalThis
  const told = navigator && 'deviceMemory' in navigator ? navigator.deviceMemory : undefined
  return readLooseNumber(told, ASSUMED_GIGABYTES, 1, 8) * BUDGET_BYTES_PER_GIGABYTE
}

/** Of a picture in memory, whatever its file weighs. */
export function decodedPictureBytes(widthPx: number, heightPx: number): number {
  return widthPx * heightPx * BYTES_PER_PIXEL
}
