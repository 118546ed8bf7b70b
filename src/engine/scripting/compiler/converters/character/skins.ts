/*
 * Decides which skin a block is compiled with and whether a variable may still change it while the
 * story runs. A block that names a known skin fixes it. Otherwise a selection records the
 * variable, and the portrait sources are worked out for each skin in advance, grouped by kind.
 * `skinConfigOf` keeps layered characters out of this, so they never get a selection.
 */
import { getCharacterPortraitResourceType } from '@engine/content/character/profile'
import { resolveSkin, skinVariableKey } from '@engine/content/character/skin'
import { DIFFERENTIAL_SKIN_AUTO, differentialSkinPresets } from '@engine/content/character/skin-presets'
import { presentMembers, readEntries, unlessEmpty } from '@engine/content/members'
import { readTrimmed } from '@engine/content/read'
import type { ExpressionSkinCandidates, RuntimeSkinSelection } from '@engine/types/character'
import type { CharacterExpression, CharacterRecord, CharacterSkinConfig } from '@engine/types/character-record'
import type { DifferentialCompilationPatch, PortraitSources } from '@engine/types/portrait'
import { resolvePortraitSources } from './sources'

/** A layered character's skins are presets of its parts, which travel in the block's patch instead. */
function skinConfigOf(character: CharacterRecord | undefined): CharacterSkinConfig | undefined {
  // An empty list of skins counts as having none.
  if (!character?.portraitSkinConfig?.skins?.length) return undefined
  return getCharacterPortraitResourceType(character) === 'differential' ? undefined : character.portraitSkinConfig
}

/** What the `skin` of a block may name. */
export function blockSkinsOf(character: CharacterRecord): readonly string[] {
  // A preset may be named by its id or its name, so the list can hold duplicates. For a layered
  // character only the presets are added; the last part is then empty.
  const presets = differentialSkinPresets(character).flatMap(({ id, name }) => [id, name])
  return [DIFFERENTIAL_SKIN_AUTO, ...presets, ...(skinConfigOf(character)?.skins ?? [])]
}

/** The skin that a block is compiled with; empty for a character without skins. */
export function resolveBlockSkin(character: CharacterRecord | undefined, lockedSkin: unknown): string {
  return resolveSkin(skinConfigOf(character), lockedSkin)
}

/** Present when a variable, not the block, decides the skin. */
export function createRuntimeSkinSelection(
  character: CharacterRecord | undefined,
  lockedSkin: unknown,
): RuntimeSkinSelection | undefined {
  const config = skinConfigOf(character)
  const locked = readTrimmed(lockedSkin)
  // Only a skin from the list fixes the choice. With 'summer' and 'winter' configured, 'winter'
  // ends here, while 'gone' goes on and leaves the decision to the variable.
  if (!character || !config?.skins || (locked && config.skins.includes(locked))) return undefined
  const variableKey = skinVariableKey(character.id, config)
  // The list is copied, so changing the selection leaves the character's configuration alone.
  // Without a variable key nothing could switch the skin, and there is no selection.
  return variableKey ? { skins: [...config.skins], defaultSkin: resolveSkin(config), variableKey } : undefined
}

/**
 * Gives one entry per skin name: 'summer' and 'winter' yield an object with those two keys.
 */
export function mapSkins<Value>(selection: RuntimeSkinSelection, resolve: (skin: string) => Value) {
  return Object.fromEntries(selection.skins.map((skin) => [skin, resolve(skin)]))
}

export function createExpressionSkinCandidates(
  character: CharacterRecord,
  expression: CharacterExpression | undefined,
  selection: RuntimeSkinSelection,
  patch: DifferentialCompilationPatch | undefined,
): ExpressionSkinCandidates {
  return collectSkinCandidates(
    mapSkins(selection, (skin) => resolvePortraitSources(character, expression, skin, patch)),
  )
}

export function collectSkinCandidates(
  bySkin: Readonly<Record<string, PortraitSources | undefined>>,
): ExpressionSkinCandidates {
  // Turns the table round, from sources per skin to skins per kind of source. A skin whose
  // portrait is broken, or whose value is an empty `uri`, gets no entry.
  const collect = <Kind extends keyof PortraitSources>(kind: Kind) =>
    readEntries(bySkin, (_, skin) => bySkin[skin]?.[kind] || undefined)
  // `uris` is kept even when empty, while the other kinds disappear without entries. A character
  // with plain pictures therefore has `uris` but no `spines`.
  return presentMembers({
    uris: collect('uri'),
    sequences: unlessEmpty(collect('sequence')),
    spines: unlessEmpty(collect('spine')),
    live2ds: unlessEmpty(collect('live2d')),
    differentials: unlessEmpty(collect('differential')),
  })
}
