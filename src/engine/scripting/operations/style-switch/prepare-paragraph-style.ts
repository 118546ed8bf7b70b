/*
 * Turns the settings of a paragraph style block into a change for the caller to apply. Without a
 * source the change only patches playback. With one, a visual document is found through an
 * extension, a user style or a preset, then parsed and returned together with its source. Problems
 * are logged and end in undefined, so a bad style leaves the switch undone instead of throwing.
 * Parsed documents are cached per raw object, and their images start loading in the background.
 */
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { isObject } from '@engine/base/records'
import { presentMembers, unlessEmpty } from '@engine/content/members'
import {
  DEFAULT_SHELL_PARAGRAPH_DEFAULT_PRESET_ID,
  getDefaultShellParagraphPreset,
} from '@engine/content/paragraph-presets'
import { readText } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type {
  ParagraphPlaybackOverride,
  ParagraphReadMode,
  ParagraphStyleSource,
  ParagraphStyleSwitch,
} from '@engine/types/paragraph'
import type { DialogueRevealEffect } from '@engine/types/text-reveal'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { collectVisualUIAssets } from '@engine/ui/assets/declared-assets'
import { preloadVisualUIImages } from '@engine/ui/assets/images'
import { defaultShellParagraphVisualUIName } from '@engine/ui/visual-ui/document/names'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import type { StyleOrigin } from './style-switches'

const log = createLogger('[switchParagraphStyle]')

/**
 * The source names where the document really came from: a user style that borrows a preset's look
 * is reported as that preset.
 */
interface FoundStyle {
  source: ParagraphStyleSource
  document: VisualUIDocument
}

export interface SwitchParagraphStyleData {
  source: 'preset' | 'user' | 'extension' | ''
  targetId: string
  extensionId?: string
  textSpeed?: number
  charFadeIn?: number
  revealEffect?: DialogueRevealEffect
  revealDistance?: number
  revealScale?: number
  revealRotation?: number
  revealBlur?: number
  readMode?: ParagraphReadMode
  historyLimit?: number
}

export async function prepareParagraphStyle(
  engine: QEVEngine,
  data: SwitchParagraphStyleData,
  origin: StyleOrigin,
): Promise<ParagraphStyleSwitch | undefined> {
  const playback = playbackOf(data)
  if (!data.source) {
    // Playback settings without a source change the style in force.
    if (playback) return { kind: 'patch', playback }
    log.warn(`block 未配置任何内容,跳过${origin.place}`)
    return undefined
  }
  const style = await findStyle(data, origin)
  if (!style) return undefined
  // Not awaited, so slow images do not delay the switch.
  preloadPictures(engine, style.document)
  // Null states that the replacement brings no playback settings of its own.
  return { kind: 'replace', ...style, playback: playback ?? null }
}

/**
 * Collects what the block sets and gives undefined when that is nothing. A reveal distance of 12
 * alone becomes { revealParameters: { distance_px: 12 } }, which is enough for a patch.
 */
function playbackOf(data: SwitchParagraphStyleData): ParagraphPlaybackOverride | undefined {
  const { textSpeed, charFadeIn, revealEffect, readMode, historyLimit } = data
  const parameters = presentMembers({
    distance_px: data.revealDistance,
    scale_percent: data.revealScale,
    rotation_degrees: data.revealRotation,
    blur_px: data.revealBlur,
  })
  // Emptied to undefined first; an empty object would count as a present member and make every
  // block look configured.
  const revealParameters = unlessEmpty(parameters)
  return unlessEmpty(presentMembers({ textSpeed, charFadeIn, revealEffect, revealParameters, readMode, historyLimit }))
}

async function findStyle(
  { source, targetId, extensionId }: SwitchParagraphStyleData,
  origin: StyleOrigin,
): Promise<FoundStyle | undefined> {
  if (source === 'extension') return findExtensionStyle(origin, extensionId, targetId)
  if (source === 'user') return findUserStyle(origin, targetId)
  // The empty source has been dealt with by the caller, so only "preset" is left here.
  return loadPreset(origin, targetId, { unavailable: '段落预设不可用', failed: '段落预设加载失败', id: targetId })
}

function findExtensionStyle(
  { dataSource, place }: StyleOrigin,
  extensionId: string | undefined,
  styleId: string,
): FoundStyle | undefined {
  // Checked before the lookup, so an incomplete block gets its own warning rather than "not
  // found".
  if (!extensionId || !styleId) {
    log.warn(`扩展段落样式缺少扩展 id 或样式 id${place}`)
    return undefined
  }
  const style = dataSource?.getParagraphExtensionStyle?.(extensionId, styleId)
  const document = style && parseOwnDocument(style.document, `${extensionId}/${styleId}${place}`)
  if (document) return { source: { kind: 'extension', key: `${extensionId}:${styleId}` }, document }
  // A document that could not be parsed has been logged already, so only a missing style is
  // reported here.
  if (!style) log.warn(`扩展段落样式未找到: ${extensionId}/${styleId}${place}`)
  return undefined
}

/** A style without a document of its own looks like the preset that it was made from. */
async function findUserStyle(origin: StyleOrigin, styleId: string): Promise<FoundStyle | undefined> {
  const { dataSource, place } = origin
  if (!styleId) {
    log.warn(`自定义段落样式 id 为空${place}`)
    return undefined
  }
  const style = dataSource?.getParagraphUserStyle?.(styleId)
  if (!style) {
    log.warn(`自定义段落样式未找到: id=${styleId}${place}`)
    return undefined
  }
  // A style with its own document stands or falls by it: if parsing fails, the preset is not
  // tried.
  if (style.paragraphVisualUI) {
    const document = parseOwnDocument(style.paragraphVisualUI, styleId + place)
    return document && { source: { kind: 'user', styleId }, document }
  }
  const base = readText(style.basedOnPresetId)
  // An unknown or absent base falls back to the default preset. The problem texts carry the user
  // style's id, so a warning points to the style that the block names and not to the preset behind
  // it.
  return loadPreset(origin, getDefaultShellParagraphPreset(base) ? base : DEFAULT_SHELL_PARAGRAPH_DEFAULT_PRESET_ID, {
    unavailable: '自定义段落样式回退预设不可用',
    failed: '自定义段落样式回退预设加载失败',
    id: styleId,
  })
}

async function loadPreset(
  { dataSource, place }: StyleOrigin,
  presetId: string,
  problem: { unavailable: string; failed: string; id: string },
): Promise<FoundStyle | undefined> {
  // Taken into a local and called without its object, so a host's loader cannot rely on `this`.
  const loadVisualUIDocument = dataSource?.loadVisualUIDocument
  // Tested before a document name is derived, so only known preset ids get that far.
  if (!getDefaultShellParagraphPreset(presetId) || !loadVisualUIDocument) {
    log.warn(`${problem.unavailable}: id=${problem.id}${place}`)
    return undefined
  }
  const name = defaultShellParagraphVisualUIName(presetId)
  try {
    // Both the loading and the parsing are inside the try, so either failure gives the same
    // warning and no style.
    const document = parseParagraphVisualUIDocument(await loadVisualUIDocument(name), name)
    return { source: { kind: 'preset', presetId }, document }
  } catch (error) {
    log.warn(`${problem.failed}: id=${problem.id}${place}`, error)
    return undefined
  }
}

/**
 * Turns a parser exception into a warning and undefined. `whose` appears only in the log and is
 * not part of the cache key.
 */
function parseOwnDocument(raw: unknown, whose: string): VisualUIDocument | undefined {
  try {
    return parseParagraphVisualUIDocument(raw)
  } catch (error) {
    log.warn(`段落样式无法解析: ${whose}`, error)
    return undefined
  }
}

/** Chapters switch back and forth between a few styles. A raw document that is dropped drops what was made of it. */
const parsedDocuments = new WeakMap<object, Map<string, VisualUIDocument>>()

/**
 * The source name is passed to the parser and so belongs to the key: one raw object parsed under
 * two names gives two entries. Later callers receive the same parsed document, so it must not be
 * modified, and changes made inside a raw object after its first parse go unnoticed.
 */
function parseParagraphVisualUIDocument(raw: unknown, sourceName = ''): VisualUIDocument {
  const parse = () => parseVisualUIDocument(raw, { sourceName }).document
  // Only objects can be keys of a WeakMap, so anything else goes to the parser uncached.
  return isObject(raw)
    ? getOrCreate(
        getOrCreate(parsedDocuments, raw, () => new Map()),
        sourceName,
        parse,
      )
    : parse()
}

/** Nobody waits for them: a page that comes sooner waits for itself. */
function preloadPictures(engine: QEVEngine, document: VisualUIDocument): void {
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  // Image addresses are resolved through the assets system, since the document holds its own URIs.
  const { images } = collectVisualUIAssets(document, (uri) => assets.getURL(uri))
  // The empty handler keeps a failed image from becoming an unhandled rejection.
  preloadVisualUIImages(images).catch(() => {})
}
