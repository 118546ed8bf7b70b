import { getOrCreate } from '@engine/base/maps'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { CharacterRecord } from '@engine/types/character-record'
import { isFilledText, presentMembers } from '../members'
import { optionalText } from '../optional-fields'
import { readList, readText } from '../read'

const charactersOfStored = new WeakMap<object, readonly CharacterRecord[]>()

/** The project's characters. The same records at every call, because portraits are remembered per record. */
export function readCharacters(stored: unknown): readonly CharacterRecord[] {
  if (!Array.isArray(stored)) return []
  return getOrCreate(charactersOfStored, stored, () => stored.filter(isRecord).map(normalizeCharacterRecord))
}

/**
 * Makes sound the names and lists that every reader walks through; one who only speaks may be stored without
 * expressions. All other fields stay as authored, for their own readers.
 */
export function normalizeCharacterRecord(raw: Readonly<UnknownRecord>): CharacterRecord
export function normalizeCharacterRecord(raw: Readonly<UnknownRecord>): object {
  const { portraitSkinConfig: skinConfig, portraitProfiles, nameVariants } = raw
  return presentMembers({
    ...raw,
    id: readText(raw.id),
    name: optionalText(raw.name),
    expressions: readList(raw.expressions).filter(isRecord).map(normalizeExpression),
    portraitSkinConfig: isRecord(skinConfig) ? normalizeSkinConfig(skinConfig) : undefined,
    portraitProfiles: Array.isArray(portraitProfiles) ? portraitProfiles.filter(isRecord) : undefined,
    nameVariants: Array.isArray(nameVariants) ? nameVariants.filter(isRecord) : undefined,
  })
}

function normalizeExpression(raw: UnknownRecord) {
  return presentMembers({
    ...raw,
    name: readText(raw.name),
    assetPath: readText(raw.assetPath),
    presentation: isRecord(raw.presentation) ? raw.presentation : undefined,
  })
}

function normalizeSkinConfig(raw: UnknownRecord) {
  return presentMembers({
    ...raw,
    skins: readList(raw.skins).filter(isFilledText),
    defaultSkin: optionalText(raw.defaultSkin),
  })
}
