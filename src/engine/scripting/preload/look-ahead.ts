import { attempt } from '@engine/base/errors'
import { distinctBy } from '@engine/content/members'
import { type OPNode, OPType, type PreloadResource } from '@engine/types/operation'
import type { RuntimeState } from '../runtime/state'
import { logPreloadFailure } from './log'
import { resourceKey } from './resources'

/** Up to `count` nodes from the start, but none from the next loading strategy on: those are its to preload. */
export function nodesAhead(list: readonly OPNode[], startIndex: number, count = list.length): OPNode[] {
  const start = Math.max(0, startIndex)
  const nodes = list.slice(start, start + count)
  const nextStrategy = nodes.findIndex((node) => node.type === OPType.OP_LoadingStrategy)
  return nextStrategy < 0 ? nodes : nodes.slice(0, nextStrategy)
}

export function collectTextureURIs(nodes: readonly OPNode[]): string[] {
  return [...new Set(nodes.flatMap((node) => node.getPreloadURIs()))].filter(Boolean)
}

/**
 * Arms are not entered: the script would wait for ways it may never take, and the chosen one looks ahead itself. From
 * inside an arm the view goes on past its end, or every condition would discard what was loaded for the lines after it.
 */
export function collectLoadingStrategyResources(
  list: readonly OPNode[],
  startIndex: number,
  lookahead: number,
  state: RuntimeState,
): PreloadResource[] {
  const coming = list.slice(startIndex, startIndex + lookahead)
  for (const { nodes, next } of listsAround(list, state)) {
    coming.push(...nodes.slice(next, next + lookahead - coming.length))
  }
  const resources: PreloadResource[] = []
  for (const node of nodesAhead(coming, 0)) {
    attempt(() => resources.push(...node.getPreloadResources(state.engine)), logPreloadFailure)
  }
  return distinctBy(resources, resourceKey)
}

/**
 * Where play goes on when the list is an arm, innermost first. What follows a called fragment is its caller's to say,
 * unless the view goes `pastCalls`.
 */
export function* listsAround(list: readonly OPNode[], state: RuntimeState, pastCalls = false) {
  const frames = state.frames.all
  const innermost = frames.findLastIndex((frame) => state.frames.listOf(frame) === list)
  for (let depth = innermost; depth >= 0 && (pastCalls || frames[depth]?.kind === 'stack'); depth--) {
    const outer = frames[depth - 1]
    if (!outer) yield { nodes: state.mainList.nodes, next: state.mainList.cursor + 1 }
    else if (outer.kind !== 'schedule') yield { nodes: state.frames.listOf(outer) ?? [], next: outer.cursorIndex + 1 }
  }
}
