/*
 * Wraps a segment's content in a starter, which the registry can keep during a seek. It then
 * either begins a loop or, if the loop was stopped before it ever played, applies the end state
 * alone.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { BackgroundPerformanceStarter } from '@engine/types/scripting'
import { log } from '../log'
import { buildPerformanceTerminalSteps } from '../planning/terminal-steps'
import type { SegmentContent } from '../segment-content'
import { BackgroundPerformanceLoop } from './loop'

export function createBackgroundStarter(engine: QEVEngine, content: SegmentContent): BackgroundPerformanceStarter {
  const { id } = content.data
  return {
    id,
    start: (after) => new BackgroundPerformanceLoop(engine, content, after),
    async applyEndState() {
      const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
      const signal = scripting.getRunSignal()
      // No executed cues are passed, since nothing has played. The signal is checked before each
      // node, and a failing one is logged and passed over.
      for (const { nodeIndex } of buildPerformanceTerminalSteps(content.plans)) {
        const node = content.runnable(nodeIndex)
        if (signal.aborted) return
        try {
          if (node) await scripting.handleRunNode(content.nodes, node, nodeIndex, true, -1, signal)
        } catch (error) {
          log.warn(`后台演出 ${id} 的子指令 #${nodeIndex}（${content.typeOf(nodeIndex)}）终态执行失败`, error)
        }
      }
    },
  }
}
