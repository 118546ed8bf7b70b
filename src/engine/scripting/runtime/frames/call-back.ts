import type { ControlNode, OPNode } from '@engine/types/operation'
import type { CallFrames } from './call-frames'

function fragmentOf(list: readonly OPNode[] = []): string | undefined {
  return list.find(({ blockSource }) => blockSource)?.blockSource?.fragmentId
}

/**
 * Whether the arm is a fragment that plays already, further out. Compiled fragments may lead back to each other, and
 * would go round for ever. A fragment called while the game runs begins a story of its own.
 */
export function isCallBack(frames: CallFrames, control: ControlNode, arm: readonly OPNode[]): boolean {
  const called = fragmentOf(arm)
  const caller = control.blockSource?.fragmentId
  if (called === undefined || caller === undefined || called === caller) return false
  const ownFrames = frames.all.slice(frames.all.findLastIndex(({ kind }) => kind !== 'stack') + 1)
  return ownFrames.some((frame) => fragmentOf(frames.listOf(frame)) === called)
}
