/*
 * Converts blocks that reach outside the story: extension screens and functions, Steam actions and
 * external links. Each exported block type joins a converter with its rules for performance
 * segments. Screen blocks share one path, where the target is checked, a bare system id is
 * completed if that is unambiguous, and anything else is skipped with a warning. Extension calls
 * are stricter about the target but lenient about parameters, which fall back to an empty record.
 */
import { createLogger } from '@engine/base/log'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { isModalExtensionUIBlock } from '@engine/content/block'
import { optionalTrimmed } from '@engine/content/optional-fields'
import { PERFORMANCE_OBJECT_KEYS } from '@engine/content/performance/object-keys'
import { readText, readTrimmed } from '@engine/content/read'
import type { BlockConverter, ChapterBlock } from '@engine/types/chapter'
import { isInternalSystemSlot } from '@engine/types/system-slots'
import { getDefaultShellVisualUISlots, isVisualUIBinding } from '@engine/ui/visual-ui/document/names'
import { describePlace } from '../../operations/describe-place'
import { OPCustomExtension } from '../../operations/extension/custom-extension'
import { OPOpenExternalUrl } from '../../operations/extension/open-external-url'
import { OPSteamAction, OPUnlockSteamAchievement } from '../../operations/extension/steam'
import { OPHideUI } from '../../operations/ui/hide-ui'
import { isSlotUIRef, makeSlotUIRef } from '../../operations/ui/screen-reference'
import { OPShowUI } from '../../operations/ui/show-ui'
import { propAsText } from '../block'
import type { BlockType } from '../block-type'
import { sourceFragmentIdOf } from '../fragment-expansion'
import { SIDE_EFFECT_PART } from '../performance/part'
import { readTextFlag } from './read-props'

const log = createLogger('[blocks-to-ops]')
const methodLog = createLogger('[convertCallExtensionFunction]')

/**
 * Returning undefined makes no operation, so a block without a usable target drops out here while
 * the rest of the chapter still compiles.
 */
const convertShowExtensionUI: BlockConverter = (block) => {
  const extensionId = readScreenTarget(block)
  if (!extensionId) return undefined
  const { props = {} } = block
  return new OPShowUI({
    extensionId,
    props: {},
    modal: isModalExtensionUIBlock(block),
    layer: readText(props.layer, 'topmost'),
    seekBehavior: readText(props.seekBehavior, 'skip-if-seeking'),
    size: optionalTrimmed(props.size),
    position: optionalTrimmed(props.position),
    interactable: readTextFlag(props.interactable),
  })
}

/**
 * Resolves the target exactly as showing does, so that a bare id completed there leads to the same
 * screen here.
 */
const convertHideExtensionUI: BlockConverter = (block) => {
  const extensionId = readScreenTarget(block)
  return extensionId ? new OPHideUI({ extensionId }) : undefined
}

const convertCallExtensionFunction: BlockConverter = ({ id, props = {} }, context) => {
  const target = readText(props.target)
  if (!target) return undefined
  // A function target must have the form extension/method. Unlike screens, a bare id cannot be
  // completed here, so the call is skipped with a warning.
  if (!target.includes('/')) {
    log.warn(`callExtensionFunction 的 target "${target}" 是裸 id,跳过。请在 Studio 重新选择方法(extId/methodType)。`)
    return undefined
  }
  // Used just to tell in a warning about bad parameters which block they belong to.
  const place = { chapterId: context?.chapterId, fragmentId: sourceFragmentIdOf(context), blockId: id }
  const call = { extensionBlockType: target, params: parseParams(props.paramsJson, target + describePlace(place)) }
  return new OPCustomExtension(call, context?.chapterId)
}

/**
 * Props that are missing get text defaults, so a block without an action becomes 'presence.set'
 * with a maximum of '100'. Numbers are passed on as text too.
 */
const convertSteamAction: BlockConverter = ({ props = {} }) =>
  new OPSteamAction({
    action: propAsText(props.action, 'presence.set'),
    name: propAsText(props.name),
    value: propAsText(props.value),
    maximum: propAsText(props.maximum, '100'),
    resultVariable: propAsText(props.resultVariable),
  })

/**
 * Makes an operation whatever the props hold; there is no skipping as there is for extension
 * targets.
 */
const convertUnlockSteamAchievement: BlockConverter = ({ props }) =>
  new OPUnlockSteamAchievement({ apiName: readTrimmed(props?.apiName) })

/**
 * Trimmed so that blanks pasted around the address do not become part of it.
 */
const convertOpenExternalUrl: BlockConverter = ({ props }) =>
  new OPOpenExternalUrl({ url: propAsText(props?.url).trim() })

/** Returns undefined when the block names no screen that could be opened. */
function readScreenTarget({ type, props }: ChapterBlock): string | undefined {
  const target = readText(props?.target)
  if (!target) return undefined
  // A target that can already be opened passes through unchanged; just bare ids are looked up.
  const resolved = isRunnableUiTarget(target) ? target : resolveNakedUiTarget(target)
  if (!resolved)
    log.warn(`${type} 的 target "${target}" 是裸 id 且无法补全,跳过。请在 Studio 重新选择 UI(extId/uiId)。`)
  return resolved
}

/**
 * Three forms are accepted as they stand: a system slot reference, a visual UI binding, and a path
 * with a slash such as extId/uiId.
 */
function isRunnableUiTarget(target: string): boolean {
  return isSlotUIRef(target) || isVisualUIBinding(target) || target.includes('/')
}

/** The compiler knows no extensions, so the only bare ids it can complete are those of the system screens. */
function resolveNakedUiTarget(target: string): string | undefined {
  // An internal slot name stands for itself; otherwise the target is taken as the name of a
  // default document, which can serve none, one or several slots.
  const slots = isInternalSystemSlot(target) ? [target] : getDefaultShellVisualUISlots(target)
  // Saving and loading share a document, and its name does not say which is meant.
  const [slot, other] = slots
  // Completes the id just when exactly one slot is left. With two candidates, picking the first
  // could open the wrong screen, so the block is skipped instead.
  return slot && !other ? makeSlotUIRef(slot) : undefined
}

/**
 * Does not throw: a call with unusable parameters is still made, with an empty record. Callers
 * pass in whose as text for the warning.
 */
function parseParams(authored: unknown, whose: string): UnknownRecord {
  const json = readTrimmed(authored)
  if (!json) return {}
  try {
    const params: unknown = JSON.parse(json)
    // Valid JSON that is not a record, such as 5, also becomes {}, but without a warning; that is
    // kept for text that does not parse.
    return isRecord(params) ? params : {}
  } catch (error) {
    methodLog.warn(`paramsJson 解析失败: ${whose}`, error)
    return {}
  }
}

export const showExtensionUI: BlockType = {
  convert: convertShowExtensionUI,
  needsOneOf: ['target'],
  performance: {
    ...SIDE_EFFECT_PART,
    // Tells a modal screen apart from others, because it is a different case inside a segment.
    inSegment: (block) => (isModalExtensionUIBlock(block) ? 'modal-ui' : 'allowed'),
    objectKeys: screenKeys,
  },
}

export const hideExtensionUI: BlockType = {
  convert: convertHideExtensionUI,
  performance: { ...SIDE_EFFECT_PART, objectKeys: screenKeys },
}

/**
 * Adds no object keys, since a function call names no screen that another block could also touch.
 */
export const callExtensionFunction: BlockType = {
  convert: convertCallExtensionFunction,
  needsOneOf: ['target'],
  performance: SIDE_EFFECT_PART,
}

export const steamAction: BlockType = {
  convert: convertSteamAction,
  performance: {
    ...SIDE_EFFECT_PART,
    // Adding to a statistic gives a different result when it runs twice, unlike setting a value,
    // so just this action reports a label.
    accumulates: ({ action }) => (action === 'stat.add' ? 'Steam 统计' : undefined),
  },
}

export const unlockSteamAchievement: BlockType = {
  convert: convertUnlockSteamAchievement,
  performance: SIDE_EFFECT_PART,
}

export const openExternalUrl: BlockType = { convert: convertOpenExternalUrl, performance: SIDE_EFFECT_PART }

/**
 * Showing and hiding the same target yield the same key, which ties the two blocks to one object.
 * A blank target gives no key.
 */
function screenKeys({ props }: ChapterBlock): string[] {
  const target = readTrimmed(props?.target)
  return target ? [PERFORMANCE_OBJECT_KEYS.screen(target)] : []
}
