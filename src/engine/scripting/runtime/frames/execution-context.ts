import { dropAbsent } from '@engine/base/records'
import type { OPNode } from '@engine/types/operation'
import type { RuntimeExecutionContext, ScriptRuntimeFrame } from '@engine/types/scripting'
import type { RuntimeState } from '../state'
import { captureCursorAnchor } from './cursor-anchors'

/** A frame as it stood at one moment, with its list if it has one. */
interface FrameAtMoment {
  frame: ScriptRuntimeFrame
  nodes: readonly OPNode[] | undefined
}

/** The positions are those of this moment. Copies and anchors wait until read: a replay sends one for every node. */
export function getRuntimeExecutionContext(state: RuntimeState): RuntimeExecutionContext {
  const chain = state.frames.all.map((frame) => ({
    frame: copyFrame(frame),
    nodes: state.frames.listOf(frame),
  }))
  let frames: ScriptRuntimeFrame[] | undefined
  return {
    get frames() {
      frames ??= chain.map(savedForm)
      return frames
    },
    get fragments() {
      return chain.flatMap(({ frame, nodes }) => (frame.kind === 'fragment' && nodes ? [{ ...frame, nodes }] : []))
    },
  }
}

/** A walk through a graph changes its state in place. */
function copyFrame(frame: ScriptRuntimeFrame): ScriptRuntimeFrame {
  return frame.kind === 'schedule' ? { ...frame, graphState: structuredClone(frame.graphState) } : { ...frame }
}

export function snapshotRuntimeFrames(state: RuntimeState): ScriptRuntimeFrame[] {
  return getRuntimeExecutionContext(state).frames
}

export function publishExecutionContext(state: RuntimeState): void {
  if (state.events.hasListeners('runtimeContextChange')) {
    state.events.emit('runtimeContextChange', getRuntimeExecutionContext(state))
  }
}

function savedForm({ frame, nodes }: FrameAtMoment): ScriptRuntimeFrame {
  if (frame.kind === 'schedule' || !nodes) return dropAbsent(frame)
  return dropAbsent({ ...frame, cursorAnchor: captureCursorAnchor(nodes, frame.cursorIndex) })
}
