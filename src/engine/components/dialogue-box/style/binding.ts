import { Listeners } from '@engine/base/listeners'
import { perEngine } from '@engine/base/per-engine'
import { deepMerge } from '@engine/base/records'
import type {
  DialogueBoxOverride,
  DialoguePortraitOverride,
  DialogueStyleIdentity,
  VisualUISupplementalProjection,
} from '@engine/types/dialogue-style'
import type { QEVEngine } from '@engine/types/engine'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { DialogueMotionPlan } from '@engine/ui/visual-ui/style-projection/motion-plan'
import type { ParagraphVisualUIProjection } from '@engine/ui/visual-ui/style-projection/paragraph'
import {
  type DialogueVisualUIProjection,
  visualUIDocumentToProjection,
} from '@engine/ui/visual-ui/style-projection/project-document'

/** Where one engine's dialogue style comes from. The sources are listed from the strongest down. */
interface DialogueVisualUIBinding {
  direct?: DialogueVisualUIProjection
  characterStyle?: { key: string; config: DialogueBoxV2Config; projection: DialogueVisualUIProjection | null }
  /** Counts how often a speaker's own style was put on. */
  characterStyleRevision: number
  activeStyleKey?: string
  /** Null is a style without a usable document, which keeps the legacy fallback out as well. */
  readonly byStyle: Map<string, DialogueVisualUIProjection | null>
  legacyFallback?: DialogueVisualUIProjection
  /** Written by the script's style switches and merged over whichever source is in force. */
  runtimeOverride?: DialogueBoxOverride

  supplementalServices?: VisualUIRuntimeServices
  readonly listeners: Listeners
  /** By style key. A character's style is set anew for each of its lines, but projected only once. */
  readonly projected: Map<string, { document: unknown; projection: DialogueVisualUIProjection | null }>
}

export interface CharacterDialogueStyle {
  key: string
  /** Complete: it takes the place of the slot's style. */
  config: DialogueBoxV2Config
  document?: unknown
}

export const ensureBinding = perEngine<DialogueVisualUIBinding>(() => ({
  characterStyleRevision: 0,
  byStyle: new Map(),
  listeners: new Listeners('[DialogueStyle] listener error:'),
  projected: new Map(),
}))

export function styleKey({ source, id }: DialogueStyleIdentity): string {
  return `${source}:${id}`
}

function activeProjection(
  binding: DialogueVisualUIBinding,
  includeCharacter = true,
): DialogueVisualUIProjection | null {
  return sourceInForce(binding, includeCharacter)?.projection ?? null
}

function sourceInForce(binding: DialogueVisualUIBinding, includeCharacter: boolean) {
  const { direct, characterStyle, activeStyleKey, byStyle, legacyFallback } = binding
  if (direct) return { identity: 'direct', projection: direct }
  if (includeCharacter && characterStyle) return { identity: `character:${characterStyle.key}`, ...characterStyle }
  if (activeStyleKey !== undefined && byStyle.has(activeStyleKey)) {
    return { identity: `style:${activeStyleKey}`, projection: byStyle.get(activeStyleKey) }
  }
  return legacyFallback && { identity: 'legacy', projection: legacyFallback }
}

function projectOnce({ projected }: DialogueVisualUIBinding, key: string, document: unknown) {
  const known = projected.get(key)
  if (known && known.document === document) return known.projection
  const projection = visualUIDocumentToProjection(document, { forceDialogueProjection: true })
  projected.set(key, { document, projection })
  return projection
}

/** Done ahead of a switch, this leaves less to do when the style is put on. */
export function projectDialogueStyle(engine: QEVEngine, identity: DialogueStyleIdentity, document: unknown) {
  return projectOnce(ensureBinding(engine), styleKey(identity), document)
}

/**
 * A null document means that the style has none; an absent one leaves the style to the legacy fallback.
 * Returns what the style lays over the slot's.
 */
export function setActiveDialogueBoxVisualUIStyle(
  engine: QEVEngine,
  identity: DialogueStyleIdentity,
  document?: unknown,
  { keepCharacterStyle = false } = {},
): DialogueBoxOverride | null {
  const binding = ensureBinding(engine)
  const key = styleKey(identity)
  if (!keepCharacterStyle) binding.characterStyle = undefined
  if (key !== binding.activeStyleKey) binding.runtimeOverride = undefined
  binding.activeStyleKey = key
  if (document === undefined) binding.byStyle.delete(key)
  else binding.byStyle.set(key, document === null ? null : projectOnce(binding, key, document))
  binding.listeners.notify()
  return (document === undefined ? binding.legacyFallback : binding.byStyle.get(key))?.dialogue ?? null
}

/** For a game that names no style of its own: the style that a speaker or the script has put on comes off. */
export function clearActiveDialogueBoxVisualUIStyle(engine: QEVEngine): void {
  const binding = ensureBinding(engine)
  binding.characterStyle = undefined
  binding.activeStyleKey = undefined
  binding.listeners.notify()
}

/** False when there was nothing to clear. */
export function setCharacterDialogueBoxVisualUIStyle(engine: QEVEngine, style: CharacterDialogueStyle | null): boolean {
  const binding = ensureBinding(engine)
  if (style) {
    const { key, config, document } = style
    const projection = document ? projectOnce(binding, key, document) : (binding.legacyFallback ?? null)
    binding.characterStyle = { key, config, projection }
    binding.characterStyleRevision++
  } else {
    if (!binding.characterStyle) return false
    binding.characterStyle = undefined
  }
  binding.listeners.notify()
  return true
}

export function getCharacterStyleRevision(engine: QEVEngine): number {
  return ensureBinding(engine).characterStyleRevision
}

/** Nobody is notified, here or by a patch: the caller injects the style again. */
export function setDialogueBoxRuntimeOverride(engine: QEVEngine, override: DialogueBoxOverride | null): void {
  ensureBinding(engine).runtimeOverride = override ? structuredClone(override) : undefined
}

export function patchDialogueBoxRuntimeOverride(engine: QEVEngine, patch: DialogueBoxOverride): void {
  const binding = ensureBinding(engine)
  binding.runtimeOverride = deepMerge(binding.runtimeOverride ?? {}, structuredClone(patch))
}

/** The style of a line, before the extensions' hooks. */
export function applyDialogueBoxVisualUIOverride(
  engine: QEVEngine,
  slotStyle: DialogueBoxV2Config,
): DialogueBoxV2Config {
  const binding = ensureBinding(engine)
  const base = binding.direct ? slotStyle : (binding.characterStyle?.config ?? slotStyle)
  return withOverride(withOverride(base, activeProjection(binding)?.dialogue), binding.runtimeOverride)
}

/** The game's own style, whoever speaks and whatever the script has switched. */
export function applyDialogueBoxVisualUIStyleOverride(
  engine: QEVEngine,
  slotStyle: DialogueBoxV2Config,
): DialogueBoxV2Config {
  return withOverride(slotStyle, activeProjection(ensureBinding(engine), false)?.dialogue)
}

function withOverride(style: DialogueBoxV2Config, override: DialogueBoxOverride | null | undefined) {
  return override ? deepMerge(style, override) : style
}

export function getDialogueVisualUIRuntimeIdentity(engine: QEVEngine): string | null {
  return sourceInForce(ensureBinding(engine), true)?.identity ?? null
}

export function getDialoguePortraitVisualUIOverride(engine: QEVEngine): DialoguePortraitOverride | null {
  return activeProjection(ensureBinding(engine))?.portrait ?? null
}

export function getDialogueMotionPlan(engine: QEVEngine): DialogueMotionPlan | null {
  return activeProjection(ensureBinding(engine))?.motion ?? null
}

export function getDialogueSupplementalVisualUIProjection(engine: QEVEngine): VisualUISupplementalProjection | null {
  return activeProjection(ensureBinding(engine))?.supplemental ?? null
}

/** Paragraphs have no speaker, so a character's style does not count. */
export function getDialogueParagraphProjection(engine: QEVEngine): ParagraphVisualUIProjection | null {
  return activeProjection(ensureBinding(engine), false)?.paragraph ?? null
}

export function setDialogueSupplementalVisualUIServices(engine: QEVEngine, services: VisualUIRuntimeServices): void {
  const binding = ensureBinding(engine)
  binding.supplementalServices = services
  binding.listeners.notify()
}

export function getDialogueSupplementalVisualUIServices(engine: QEVEngine): VisualUIRuntimeServices | null {
  return ensureBinding(engine).supplementalServices ?? null
}

/** Tells of every change of the projection in force, not only of its portrait. Returns the listener's remover. */
export function subscribeDialoguePortraitVisualUIOverride(engine: QEVEngine, listener: () => void): () => void {
  return ensureBinding(engine).listeners.add(listener)
}
