import {
  removeDialogueCameraTags,
  removeDialogueExpressionTags,
  scanDialogueCameraTags,
  scanDialogueExpressionTags,
  spanOfMatch,
  type TextSpan,
} from './inline-tags'
import { textRunsBelow } from './text-nodes'

/** Both forms in which the parser leaves a wait in display markup. */
const DIALOGUE_WAIT_CONTROL_REGEX = /\[wait(?:\s+time="(\d+)")?\]/g

/** The `waitTime` of a wait that lasts until the player continues. */
const UNTIMED_WAIT = -1

export type DialogueSourceControl =
  { type: 'wait'; waitTime: number } | { type: 'expression'; expressionName: string } | { type: 'camera'; key: string }

interface ScannedSourceControl extends TextSpan {
  order: number
  control: DialogueSourceControl
}

/** The controls of one text run, in text order. */
export function scanSourceControls(text: string): ScannedSourceControl[] {
  const found: ScannedSourceControl[] = []
  const add = ({ start, end }: TextSpan, control: DialogueSourceControl) =>
    found.push({ start, end, order: found.length, control })

  for (const match of text.matchAll(DIALOGUE_WAIT_CONTROL_REGEX)) {
    add(spanOfMatch(match), { type: 'wait', waitTime: Number(match[1] ?? UNTIMED_WAIT) })
  }
  for (const tag of scanDialogueExpressionTags(text)) add(tag, { type: 'expression', expressionName: tag.name })
  for (const tag of scanDialogueCameraTags(text)) add(tag, { type: 'camera', key: tag.key })
  return found.sort((a, b) => a.start - b.start || a.order - b.order)
}

/** Takes the controls out of every text run below the node, in place. */
export function removeSourceControls<Root extends Node>(root: Root): Root {
  for (const run of textRunsBelow(root)) {
    run.data = removeDialogueCameraTags(removeDialogueExpressionTags(run.data)).replace(DIALOGUE_WAIT_CONTROL_REGEX, '')
  }
  return root
}
