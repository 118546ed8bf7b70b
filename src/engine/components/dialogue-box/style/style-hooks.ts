import { createLogger } from '@engine/base/log'
import { perEngine } from '@engine/base/per-engine'
import { type DeepPartial, deepEqual, deepMerge } from '@engine/base/records'
import type { QEVEngine } from '@engine/types/engine'
import type { DialogueBoxConfig, DialogueBoxV2Config } from '@engine/types/slot-styles'
import type { DialogueBoxSlotParams, SlotHook } from '@engine/types/slots'
import { appendCss } from '@engine/ui/visual-ui/style-projection/values'
import { dialogueV1ToV2, dialogueV2ToV1 } from '../../slots/styles/dialogue-style'
import { deepDifference, mergeDifference } from './deep-difference'
import {
  applyDialogueTextAppearanceUpdate,
  type DialogueTextAppearance,
  type DialogueTextAppearanceUpdate,
  dialogueTextAppearanceSnapshot,
} from './text-appearance'

const log = createLogger()

type DialogueStyleHook = SlotHook<'DialogueBox'>

type DialogueTextAppearanceHook = (
  line: DialogueBoxSlotParams,
  appearance: DialogueTextAppearance,
) => DialogueTextAppearanceUpdate | null | undefined

type StyleChange = DeepPartial<DialogueBoxConfig>

/** Each hook is wrapped, so that one added twice has two entries and two removers. */
interface HookEntry<Hook> {
  hook: Hook
  /** A style hook's last change, and what it made of which style. */
  last?: { style: DialogueBoxV2Config; change: StyleChange; result: DialogueBoxV2Config }
}
type HookList<Hook> = Set<HookEntry<Hook>>

const styleHooksOf = perEngine<HookList<DialogueStyleHook>>(() => new Set())
const textAppearanceHooksOf = perEngine<HookList<DialogueTextAppearanceHook>>(() => new Set())

function addHook<Hook>(list: HookList<Hook>, hook: Hook): () => void {
  const entry = { hook }
  list.add(entry)
  return () => void list.delete(entry)
}

/** Returns the hook's remover, as does the function below. */
export function addDialogueStyleHook(engine: QEVEngine, hook: DialogueStyleHook): () => void {
  return addHook(styleHooksOf(engine), hook)
}

export function addDialogueTextAppearanceHook(engine: QEVEngine, hook: DialogueTextAppearanceHook): () => void {
  return addHook(textAppearanceHooksOf(engine), hook)
}

/** The extensions' last word on a line's style. A hook that throws is skipped. */
export function applyDialogueStyleHooksToV2(
  engine: QEVEngine,
  line: DialogueBoxSlotParams,
  merged: DialogueBoxV2Config,
): DialogueBoxV2Config {
  let style = merged
  for (const entry of [...styleHooksOf(engine)]) {
    try {
      style = applyStyleHook(style, line, entry)
    } catch (error) {
      log.error('[dialogue-style-hook] hook 执行出错,已跳过:', error)
    }
  }
  for (const { hook } of [...textAppearanceHooksOf(engine)]) {
    try {
      style = applyDialogueTextAppearanceUpdate(style, hook(line, dialogueTextAppearanceSnapshot(style)))
    } catch (error) {
      log.error('[dialogue-text-appearance-hook] hook 执行出错,已跳过:', error)
    }
  }
  return style
}

/**
 * A line asks for its style twice, for the text speed and to be drawn. The hook is called each time, because what it
 * reads may have changed, but the same change to the same style is worked out once.
 */
function applyStyleHook(style: DialogueBoxV2Config, line: DialogueBoxSlotParams, entry: HookEntry<DialogueStyleHook>) {
  const { hook, last } = entry
  const change = hook(line, dialogueV2ToV1(style))
  if (!change) return style
  if (last && deepEqual(last.change, change) && deepEqual(last.style, style)) return last.result
  const result = applyStyleChange(style, change)
  // A copy, because a hook may return one record again and again with new values.
  entry.last = { style, change: deepMerge<StyleChange>({}, change), result }
  return result
}

/**
 * Hooks speak the flat form, which has no fills, strokes or layers. Both sides of the comparison pass through that
 * form, so what it cannot carry never counts as changed.
 */
function applyStyleChange(style: DialogueBoxV2Config, change: StyleChange): DialogueBoxV2Config {
  const flat = dialogueV2ToV1(style)
  const baseline = dialogueV1ToV2(flat)
  const hooked = dialogueV1ToV2(deepMerge(flat, change))
  // The hook was not shown a text's further CSS, which may be all that hides or frames the layer: its own is added.
  for (const [added, present] of [
    [hooked.appearance.text, style.appearance.text],
    [hooked.appearance.name_card.text, style.appearance.name_card.text],
  ] as const) {
    added.extra_css &&= appendCss(present.extra_css, added.extra_css)
  }
  return mergeDifference(style, deepDifference(baseline, hooked))
}
