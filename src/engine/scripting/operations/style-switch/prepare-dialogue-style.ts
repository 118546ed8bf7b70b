/*
 * Turns the settings of a dialogue style block into a change for the dialogue system, without
 * applying it. Without a source the change is a patch of overrides. With one, the style is looked
 * up in the system, an extension, the presets or the user's settings, and preloaded before the
 * change is handed back. A style that cannot be found ends in a warning and undefined, which tells
 * the caller that there is nothing to switch.
 */
import { createLogger } from '@engine/base/log'
import { ownValue } from '@engine/base/records'
import { presentMembers, unlessEmpty } from '@engine/content/members'
import type { PersonalizationPreset } from '@engine/themes/data/builtin-presets'
import type { DialogueBoxOverride, DialogueStyleIdentity, DialogueStyleSwitch } from '@engine/types/dialogue-style'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ManifestDataSource } from '@engine/types/project'
import type { DialogueStyleContent, StyleRef } from '@engine/types/project-meta'
import { loadLandingDialogueStyle } from '@engine/ui/visual-ui/document/landing-style'
import type { StyleOrigin } from './style-switches'

const log = createLogger('[switchDialogueStyle]')

const SYSTEM_STYLE = { source: 'system', id: 'landing' } as const

/**
 * Its two members are spread into the replacement as they stand, so their names must match those
 * of the switch type.
 */
interface FoundStyle {
  identity: DialogueStyleIdentity
  content: DialogueStyleContent
}

/** Without a source, only the overrides apply, on top of the style in force. */
export interface SwitchDialogueStyleData {
  source: 'system' | 'extension' | 'preset' | 'user' | ''
  targetId: string
  extensionId?: string
  textSpeed?: number
  charFadeIn?: number
  waitForIconDelay?: number
  showWaitForIcon?: boolean
}

export async function prepareDialogueStyle(
  engine: QEVEngine,
  data: SwitchDialogueStyleData,
  origin: StyleOrigin,
): Promise<DialogueStyleSwitch | undefined> {
  const override = overrideOf(data)
  if (!data.source) {
    // A patch needs no lookup and no preloading, since the style in force stays.
    if (override) return { kind: 'patch', override }
    log.warn(`block 未配置任何内容,跳过${origin.place}`)
    return undefined
  }
  const style = await findStyle(data, origin)
  if (!style) return undefined
  // The override is null when the block sets none, so a replacement always carries the member.
  const change: DialogueStyleSwitch = { kind: 'replace', ...style, override: override ?? null }
  // Awaited, so the change is returned only once preloading has finished. A failure here is not
  // caught and reaches the caller.
  await engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).preloadStyleSwitch(change)
  return change
}

/**
 * Builds the nested override from the flat fields and leaves out empty branches. A text speed of
 * 30 alone gives { behavior: { text: { char_interval: 30 } } }, and no settings at all give
 * undefined, on which the caller's patch check relies.
 */
function overrideOf(data: SwitchDialogueStyleData): DialogueBoxOverride | undefined {
  const text = presentMembers({ char_interval: data.textSpeed, char_fade_in: data.charFadeIn })
  const cursor = presentMembers({ delay_after_text: data.waitForIconDelay })
  const behavior = presentMembers({ text: unlessEmpty(text), wait_cursor: unlessEmpty(cursor) })
  // Compared with undefined, because false is a real setting that hides the icon.
  const layout = data.showWaitForIcon === undefined ? undefined : { wait_cursor: { visible: data.showWaitForIcon } }
  return unlessEmpty(presentMembers<DialogueBoxOverride>({ behavior: unlessEmpty(behavior), layout }))
}

async function findStyle(
  data: SwitchDialogueStyleData,
  { dataSource = {}, place }: StyleOrigin,
): Promise<FoundStyle | undefined> {
  const { source, targetId: id } = data
  if (source === 'system' || source === 'extension') return findModernStyle(data, dataSource, place)
  // A host without the getter for user presets gives undefined, which ends in the same warning as
  // an unknown id.
  const preset = source === 'preset' ? await findPreset(id, dataSource) : dataSource.getUserDialoguePreset?.(id)
  if (hasLook(preset)) return { identity: { source, id }, content: preset }
  log.warn(`${source === 'preset' ? 'preset ' : 'user 设置'}未找到: id=${id}${place}`)
  return undefined
}

/** A host whose projects store no presets gets the built-in ones. */
async function findPreset(
  id: string,
  { getPresetDialoguePreset }: ManifestDataSource,
): Promise<DialogueStyleContent | null | undefined> {
  // The host's answer is final: if it knows no such preset, the built-in ones are not tried. The
  // getter is called detached from its object, so it cannot rely on `this`.
  if (getPresetDialoguePreset) return getPresetDialoguePreset(id)
  // Loaded only when needed, so hosts with their own presets never fetch this module here.
  const { BUILTIN_PRESETS } = await import('@engine/themes/data/builtin-presets')
  const preset = ownValue<PersonalizationPreset>(BUILTIN_PRESETS, id)
  return preset && { dialogueBox: preset.dialogueBox }
}

/** The game's own style stands in for an extension's that has gone. */
async function findModernStyle(
  { source, targetId, extensionId }: SwitchDialogueStyleData,
  dataSource: ManifestDataSource,
  place: string,
): Promise<FoundStyle | undefined> {
  if (source === 'extension') {
    const ref: StyleRef = { source, extensionId, styleId: targetId }
    const style = dataSource.getDialogueStyle?.(ref)
    // The extension id is part of the identity, so equal style ids from two extensions stay
    // distinct.
    if (hasLook(style)) return { identity: { source, id: `${extensionId}:${targetId}` }, content: style }
    log.warn(`扩展样式未找到，回退系统 Landing: ${JSON.stringify(ref)}${place}`)
  }
  // Reached by an extension only after its lookup failed. The identity then names the landing
  // style really shown, not the extension's.
  const ref = source === 'system' ? { source, id: targetId } : SYSTEM_STYLE
  try {
    // "landing" is the only system style there is, so any other system id gives null and a
    // warning, with no fallback.
    const style = ref.id === SYSTEM_STYLE.id ? await loadLandingDialogueStyle(dataSource) : null
    if (style) return { identity: ref, content: style }
    log.warn(`样式与系统回退均未找到: ${JSON.stringify(ref)}${place}`)
  } catch (error) {
    log.warn(`样式与系统回退均未找到: ${JSON.stringify(ref)}${place}`, error)
  }
  return undefined
}

/** A stored setting may be one of the system screens alone. */
function hasLook<Style extends DialogueStyleContent>(style: Style | null | undefined): style is Style {
  return Boolean(style?.dialogueBox || style?.dialogueBoxVisualUI)
}
