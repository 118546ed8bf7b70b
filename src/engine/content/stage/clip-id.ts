import { uuid } from '@engine/base/uuid'

/** For items authored without an id. Fresh every time, so it holds only within one normalised clip. */
export function createStageAnimationId(prefix: string): string {
  return `${prefix}-${uuid()}`
}
