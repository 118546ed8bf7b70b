// What the text of a segment's line does to the camera while it is revealed.
import { isFiniteNumber } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import type { DialogueCameraCommand } from '@engine/types/camera'
import type { ChapterBlock } from '@engine/types/chapter'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { OPNode } from '@engine/types/operation'
import { ParseMode } from '@engine/types/text-reveal'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { scanSourceControls } from '@engine/ui/text/source-controls'
import { createDialogueCameraCommand } from '../../operations/dialogue/inline-cameras'
import { resolvePerformanceSegmentObjectKeys } from './object-keys'

/** The reveal of a line that neither its author nor the player has changed. */
const USUAL_CHARACTER_MS = 30

interface LineCameraTag {
  key: string
  nodes: OPNode[]
  /** As of a camera block with the same settings. */
  objectKeys: string[]
  /** When the text reaches the tag at the usual speed, in milliseconds from the start of the line. */
  reachedAt: number
  /** How long the text then stands still. */
  holdMs: number
}

/** In the order of the text. */
export function resolveLineCameraTags({ text, speed, inlineCameraCues }: OPDialogue_NodeData): LineCameraTag[] {
  const characterMs = isFiniteNumber(speed) && speed >= 0 ? speed : USUAL_CHARACTER_MS
  const tags: LineCameraTag[] = []
  let heldMs = 0
  for (const { key, config, start } of scanDialogueCameraTags(text)) {
    const cue = ownValue(inlineCameraCues, key)
    if (!cue) continue
    const before = text.slice(0, start)
    const { length } = [...dialogueContentParser.parse(before, ParseMode.Erase)]
    const holdMs = cue.wait ? Math.max(0, ...cue.commands.map(durationOf)) : 0
    const block: ChapterBlock = { type: 'camera', props: { ...config?.props } }
    tags.push({
      key,
      nodes: cue.commands.map(createDialogueCameraCommand),
      objectKeys: resolvePerformanceSegmentObjectKeys(block, {}),
      reachedAt: length * characterMs + waitsIn(before) + heldMs,
      holdMs,
    })
    heldMs += holdMs
  }
  return tags
}

/** Without end for a wait that only the player could end. */
function waitsIn(text: string): number {
  const controls = scanSourceControls(dialogueContentParser.parse(text)).map(({ control }) => control)
  const waits = controls.flatMap((control) => (control.type === 'wait' ? control.waitTime : []))
  return waits.reduce((sum, waitTime) => sum + (waitTime < 0 ? Number.POSITIVE_INFINITY : waitTime), 0)
}

function durationOf(command: DialogueCameraCommand): number {
  switch (command.kind) {
    case 'camera':
    case 'shake':
      return command.data.duration ?? 0
    case 'stageAnimation':
      return command.data.clip.duration
    case 'realCamera':
      return 0
  }
}
