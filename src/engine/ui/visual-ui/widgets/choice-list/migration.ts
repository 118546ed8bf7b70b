// A list that was converted from the built-in look keeps that look's fluid geometry until the author moves a template.
import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { readRecord, readTrimmed } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIRect, VisualUIStyle } from '@engine/types/visual-ui'
import { VISUAL_UI_CHOICE_LEGACY_MIGRATION_SCHEMA } from '../../document/choice-markers'
import { builtInRow, NUMBER_INSET_PX } from './built-in-look'
import { editorChoices } from './entries'
import { builtInFlow, FLOW_PADDING_PX, previewFirstItemOrigin } from './flow'
import type { ChoiceTemplateSet } from './templates'

/**
 * The expected places come from divisions and sums of fractions, so equality is not exact. A move
 * of 0.01 already counts as a change.
 */
const TOLERANCE_PX = 0.001

interface ChoiceMigrationMarker {
  /** The list as it was before the conversion. */
  originalHost: { rect: VisualUIRect; props: VisualUIProps; style: VisualUIStyle }
}

/**
 * Returns the marker just when every field fits. In all other cases the result is undefined, and
 * the layout treats the list as one that was authored with templates from the start.
 */
export function getVisualUIChoiceLegacyMigrationMarker(list: VisualUIElement): ChoiceMigrationMarker | undefined {
  const { schema, backupFile, originalDocumentVersion, originalHost } = readRecord(list.props?.choiceLegacyMigration)
  if (schema !== VISUAL_UI_CHOICE_LEGACY_MIGRATION_SCHEMA || !readTrimmed(backupFile)) return undefined
  if (originalDocumentVersion !== 1 && originalDocumentVersion !== 2) return undefined
  // The marker belongs to one list. On an element with another id it does not count.
  if (!isRecord(originalHost) || originalHost.type !== 'choice-list' || originalHost.id !== list.id) return undefined
  const { x, y, w, h } = readRecord(originalHost.rect)
  // All four numbers enter the comparison of boxes, where a single NaN would make each test fail
  // without a sign of why.
  if (!isFiniteNumber(x) || !isFiniteNumber(y) || !isFiniteNumber(w) || !isFiniteNumber(h)) return undefined
  const props = readRecord(originalHost.props)
  // The recorded host must be a list from before the conversion, so it may carry neither a
  // template schema nor a marker of its own.
  if (props.choiceTemplateSchema !== undefined || props.choiceLegacyMigration !== undefined) return undefined
  return { originalHost: { rect: { x, y, w, h }, props, style: readRecord(originalHost.style) } }
}

/** Whether the item template, and with it the number and the text, still lie where the conversion put them. */
export function unchangedSinceMigration(
  list: VisualUIElement,
  { item, number, text }: ChoiceTemplateSet,
  { originalHost: host }: ChoiceMigrationMarker,
): { item: boolean; content: boolean } {
  const flow = builtInFlow(host.props)
  // Fluid geometry is kept for vertical lists alone. A horizontal one reports its parts as changed
  // and stays with the authored boxes.
  if (!item || flow.direction === 'horizontal') return { item: false, content: false }

  // Computed from the recorded host, not the present list. Its own preview choices give the count,
  // because the count shifts the centered first option.
  const origin = previewFirstItemOrigin(host.rect, flow, editorChoices(host.props).length)
  // Relative to the list. A host of 920 by 410 with three options of 76 and gaps of 14 gives x 4,
  // y 77, width 912 and height 76.
  const itemBox = { ...origin, w: Math.max(0, host.rect.w - 2 * FLOW_PADDING_PX), h: flow.optionHeight }
  const { borderWidth, paddingLeft, paddingRight, showNumbers, numberWidth, numberGap } = builtInRow(host)
  // Without numbers the text moves up to the padding, as neither the number's width nor its gap is
  // reserved.
  const textStart = paddingLeft + (showNumbers ? numberWidth + numberGap : 0)
  // Number and text fill the row inside its border: a height of 76 with a border of 1 leaves 74,
  // starting at 1.
  const inner = { y: borderWidth, h: Math.max(0, itemBox.h - 2 * borderWidth) }
  const numberBox = { ...inner, x: borderWidth + NUMBER_INSET_PX, w: numberWidth }
  const textWidth = Math.max(0, itemBox.w - 2 * borderWidth - textStart - paddingRight)
  const textBox = { ...inner, x: borderWidth + textStart, w: textWidth }

  // The content counts as unchanged just when the item does too, since its boxes are measured from
  // the item. A number or text template that does not exist cannot have moved and passes.
  const isItemUnchanged = liesAt(item, list, itemBox)
  return {
    item: isItemUnchanged,
    content: isItemUnchanged && (!number || liesAt(number, item, numberBox)) && (!text || liesAt(text, item, textBox)),
  }
}

/**
 * Rects of elements share one coordinate space, while `expected` is relative to the parent. An
 * item at 504 in a list at 500 matches an expected x of 4.
 */
function liesAt({ rect }: VisualUIElement, { rect: parent }: VisualUIElement, expected: VisualUIRect): boolean {
  const differences = [
    rect.x - parent.x - expected.x,
    rect.y - parent.y - expected.y,
    rect.w - expected.w,
    rect.h - expected.h,
  ]
  return differences.every((difference) => Math.abs(difference) <= TOLERANCE_PX)
}
