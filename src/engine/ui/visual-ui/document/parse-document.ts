/*
 * Turns an authored screen into a document in the current shape, collecting one list of warnings
 * on the way. The input is decoded, the canvas and element tree are read first, the remaining
 * fields are then read one by one, and the upgrades run last on the assembled result. Each element
 * tree, baselines included, passes through the same helper, which also fills in selector ids. The
 * parsers append to the shared `warnings` array, so its order follows the order of the calls.
 */
import { errorMessage } from '@engine/base/errors'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import { optionalBoolean, optionalFlag, optionalText } from '@engine/content/optional-fields'
import { readNumeric, readOneOf, readRecord } from '@engine/content/read'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import {
  VISUAL_UI_DOCUMENT_VERSION,
  VISUAL_UI_STYLE_PRESETS,
  type VisualUIContainer,
  type VisualUIDocument,
  type VisualUIElement,
} from '@engine/types/visual-ui'
import { parsePageTransition } from './animation'
import { parseContainer } from './container'
import { parseDialogueBehavior } from './dialogue-behavior'
import { parseElements } from './element'
import { optionalField } from './fields'
import { defaultShellVisualUIName } from './names'
import { normalizeVisualUISelectorIds } from './selector-id'
import { parseStateDefinitions } from './state'
import { normalizeVisualUIThemeOverrides } from './theme-overrides'
import { DOCUMENT_UPGRADES } from './upgrades'

type Canvas = VisualUIDocument['canvas']

const DEFAULT_VISUAL_UI_CANVAS: Readonly<Canvas> = { width: 1920, height: 1080 }

/** The old default toolbar drew on a strip of a canvas and left it to the host to put that at the bottom edge. */
const LEGACY_TOOLBAR_CONTAINER: VisualUIContainer = { size: '(100%, 120)', position: '(0, bottom-120)' }
/**
 * A canvas counts as a strip when it is more than this many times as wide as it is high.
 */
const LEGACY_TOOLBAR_ASPECT = 4

export interface VisualUIParseResult {
  document: VisualUIDocument
  warnings: string[]
  /**
   * The decoded input itself, not a copy: a caller that passed an object gets the same object
   * back.
   */
  rawDocument: Readonly<Record<string, unknown>>
}

/**
 * Reads an authored screen, given as JSON text or already decoded. Whatever is unusable is dropped or defaulted with
 * a warning; only an input without any usable structure throws. The result shares `props` and `events` with the input.
 */
export function parseVisualUIDocument(input: unknown, options: { sourceName?: string } = {}): VisualUIParseResult {
  const { sourceName = '' } = options
  const raw = decode(input)
  // The one field that must be present. An empty array passes and gives an empty screen.
  if (!Array.isArray(raw.elements)) throw new Error('[visual-ui] elements 不是数组')

  const warnings: string[] = []
  // The number read here serves only the warning; the result is always stamped with the current
  // version. A version that cannot be read counts as current and so gives no warning.
  const version = readNumeric(raw.version) ?? VISUAL_UI_DOCUMENT_VERSION
  if (version > VISUAL_UI_DOCUMENT_VERSION) {
    warnings.push(`文档版本 ${version} 高于当前支持的 ${VISUAL_UI_DOCUMENT_VERSION},按当前版本尽力解析`)
  }
  const canvas = parseCanvas(raw.canvas, warnings)
  const elements = parseElementTree(raw.elements, 'elements', sourceName, warnings)
  // Must follow the parsing of the tree, so that selector ids are derived from the ids as they
  // were written. Only the root list is compared, not the children.
  renameDuplicateIds(elements, warnings)

  // The key becomes part of the path in warnings, such as `stylePresetBase.elements`. Without an
  // elements array there is no baseline at all.
  const parseBaseline = (key: string) => {
    const { elements } = readRecord(raw[key])
    if (!Array.isArray(elements)) return undefined
    return { elements: parseElementTree(elements, `${key}.elements`, sourceName, warnings) }
  }
  const parseThemeBaseline = () => {
    const baseline = parseBaseline('themeRecipeBase')
    const { unedited } = readRecord(raw.themeRecipeBase)
    // `unedited` only supplements the base elements: without them it is ignored, and without it
    // the plain baseline is returned.
    if (!baseline || !Array.isArray(unedited)) return baseline
    return { ...baseline, unedited: parseElementTree(unedited, 'themeRecipeBase.unedited', sourceName, warnings) }
  }
  // Read ahead of the literal so that an unreadable flag leaves out the whole `stylePresetEffects`
  // record, while an explicit false is kept.
  const suppressShadows = optionalBoolean(readRecord(raw.stylePresetEffects).suppressShadows)

  const parsed = presentMembers<VisualUIDocument>({
    version: VISUAL_UI_DOCUMENT_VERSION,
    canvas,
    elements,
    dialogueMotion: optionalField(
      raw.dialogueMotion,
      asDialogueMotion,
      'dialogueMotion 版本或启用标记无效，已回退原有显隐效果',
      warnings,
    ),
    state: parseStateDefinitions(raw.state, warnings),
    dialogueBehavior: parseDialogueBehavior(raw.dialogueBehavior, warnings),
    toolbarFollowDialogue: optionalBoolean(raw.toolbarFollowDialogue),
    hiddenInStudio: optionalFlag(raw.hiddenInStudio),
    container: parseContainer(containerOf(raw, canvas, sourceName), warnings),
    transition: parsePageTransition(raw.transition, warnings),
    name: optionalText(raw.name),
    themePreset: readOneOf(raw.themePreset, PERSONALIZATION_SHELL_THEME_IDS, undefined),
    themeOverrides: normalizeVisualUIThemeOverrides(raw.themeOverrides),
    themeRecipeBase: parseThemeBaseline(),
    stylePreset: readOneOf(raw.stylePreset, VISUAL_UI_STYLE_PRESETS, undefined),
    stylePresetEffects: suppressShadows === undefined ? undefined : { suppressShadows },
    stylePresetBase: parseBaseline('stylePresetBase'),
  })
  // The upgrades receive parsed fields, never the raw input, and add to the same warnings.
  const document = DOCUMENT_UPGRADES.reduce((older, upgrade) => upgrade(older, sourceName, warnings), parsed)
  return { document, warnings, rawDocument: raw }
}

function decode(input: unknown): UnknownRecord {
  let decoded = input
  try {
    if (typeof input === 'string') decoded = JSON.parse(input)
  } catch (error) {
    throw new Error(`[visual-ui] JSON 解析失败: ${errorMessage(error)}`, { cause: error })
  }
  // Covers both ways in. Text can be valid JSON and still fail here: `5` parses to a number, which
  // is no document.
  if (!isRecord(decoded)) throw new Error('[visual-ui] 界面文档不是对象')
  return decoded
}

/**
 * Defaults each side on its own and lifts it to at least 1. `{ width: 1280 }` gives 1280x1080
 * without a warning, and a width of 0 gives 1, not 1920. Only a canvas that is no record at all is
 * warned about.
 */
function parseCanvas(value: unknown, warnings: string[]): Canvas {
  const { width, height } = DEFAULT_VISUAL_UI_CANVAS
  if (!isRecord(value)) warnings.push(`缺 canvas 字段,按 ${width}x${height} 处理`)
  const canvas = readRecord(value)
  return {
    width: Math.max(1, readNumeric(canvas.width) ?? width),
    height: Math.max(1, readNumeric(canvas.height) ?? height),
  }
}

function parseElementTree(values: unknown[], path: string, sourceName: string, warnings: string[]): VisualUIElement[] {
  const elements = parseElements(values, path, warnings)
  normalizeVisualUISelectorIds(elements, sourceName)
  return elements
}

/** A third element of the same id gets the same new id as the second: stored theme overrides name them so. */
function renameDuplicateIds(elements: readonly VisualUIElement[], warnings: string[]): void {
  const seen = new Set<string>()
  for (const element of elements) {
    if (seen.has(element.id)) {
      // The message quotes the old id, so it must be built before the id changes.
      warnings.push(`元素 id "${element.id}" 重复,已改为 "${element.id}-dup"`)
      element.id += '-dup'
    }
    // Records the id after any renaming, so an authored id can clash with a new one: `a`, `a`,
    // `a-dup` become `a`, `a-dup`, `a-dup-dup`.
    seen.add(element.id)
  }
}

/**
 * Accepts only the number 1 as version and a real boolean, then copies just these two fields.
 * `enabled: false` is a valid setting and is kept.
 */
function asDialogueMotion(value: unknown): VisualUIDocument['dialogueMotion'] {
  const { version, enabled } = readRecord(value)
  return version === 1 && typeof enabled === 'boolean' ? { version, enabled } : undefined
}

/**
 * Picks what `parseContainer` will read. On a 1920x120 canvas 480 < 1920 holds, so the toolbar
 * gets the legacy container; on 1920x1080 4320 < 1920 fails, and the container stays undefined.
 * Any written container, even null, rules the legacy one out.
 */
function containerOf(raw: UnknownRecord, canvas: Canvas, sourceName: string): unknown {
  const isLegacyToolbar =
    raw.container === undefined &&
    sourceName === defaultShellVisualUIName('toolbar') &&
    canvas.height * LEGACY_TOOLBAR_ASPECT < canvas.width
  return isLegacyToolbar ? LEGACY_TOOLBAR_CONTAINER : raw.container
}
