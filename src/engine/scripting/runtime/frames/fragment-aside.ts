import { createDeferred } from '@engine/base/deferred'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { logFailure } from '../../operations/failures'
import { hasTextOnScreen } from '../../performance/end-wait'
import type { FragmentAside, NodePosition } from '../running-node'
import { changesText } from '../seek/last-text'
import type { RuntimeState } from '../state'

/** Marks a call that the running node did not make, so that the node waits for it. Returns the function that ends it. */
export function beginAsideIfUncalled(state: RuntimeState): (() => Promise<void>) | undefined {
  const { position } = state.running
  if (!position || position.replayed) return undefined
  if (position.node.callsFragments() && !isAskingForRoute(state)) return undefined
  const aside = position.aside ?? coverNode(state, position)
  position.aside = aside
  aside.calls++
  return async () => {
    aside.calls--
    if (aside.calls === 0) await aside.end()
  }
}

function coverNode(state: RuntimeState, position: NodePosition): FragmentAside {
  const { promise, resolve } = createDeferred()
  const { engine, run } = state
  const { signal } = run
  const coversText = hasTextOnScreen(engine)
  // A line or a page is played again. Under a choice or a wait stands the text of an earlier node.
  const uncoverText = changesText(position.node)
    ? undefined
    : engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).keepLine()
  const aside: FragmentAside = {
    depth: state.frames.depth,
    pendingBranchDecisionId: state.choices.pendingBranchDecisionId,
    calls: 0,
    ended: promise,
    async end() {
      if (uncoverText && run.isOwnedBy(signal) && !run.isStopRequested) {
        await logFailure('[脚本系统] 片段结束后未能恢复对话框:', uncoverText)
      }
      // Another call may have begun meanwhile, and ended too.
      if (aside.calls > 0 || position.aside !== aside) return
      position.aside = undefined
      // A line that was closed beneath its wait takes no press.
      if (coversText && run.isOwnedBy(signal) && !hasTextOnScreen(engine)) {
        state.running.cover(position)
      }
      resolve()
    },
  }
  return aside
}

/** While a schedule has the player choose a route, it calls nothing itself. */
function isAskingForRoute({ frames }: RuntimeState): boolean {
  const { innermost } = frames
  return innermost?.kind === 'schedule' && innermost.graphState?.phase === 'choice'
}

/** Resolves when no aside plays over the node, with whether the player has yet to read it. */
export async function wasInterrupted(state: RuntimeState, position: NodePosition): Promise<boolean> {
  while (position.aside) await position.aside.ended
  const isInterrupted = state.running.takeInterruption(position)
  const isLeaving = state.run.isStopRequested || state.mainList.isJumping || state.isHeadingForOuterTarget
  return isInterrupted && !isLeaving && !state.frames.isReturning
}

/** What a choice leads to must not play over the fragment that was called while the choice waited. */
export async function untilAsidesEnd(state: RuntimeState): Promise<void> {
  for (let aside = outermostAside(state); aside; aside = outermostAside(state)) await aside.ended
}

export function outermostAside(state: RuntimeState): FragmentAside | undefined {
  let aside: FragmentAside | undefined
  for (const position of state.running.positions()) aside = position.aside ?? aside
  return aside
}
