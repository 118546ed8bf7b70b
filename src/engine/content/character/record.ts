/*
 * Turns stored project data into character records that other code can read without checking the
 * basic fields again. The list reader drops what is not an object, normalises the rest and removes
 * repeated ids, remembering the outcome per stored array. The normalisers share one pattern:
 * spread the raw object, override the fields to be checked, and let `presentMembers` drop those
 * that came out undefined.
 */
import { getOrCreate } from '@engine/base/maps'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { CharacterRecord } from '@engine/types/character-record'
import { distinctBy, isFilledText, presentMembers } from '../members'
import { anyText, optionalText } from '../optional-fields'
import { readPortraitCrop } from '../portrait/size'
import { readId, readList, readText } from '../read'

/**
 * Keyed by the stored array itself and held weakly, so the records go when the array does. An edit
 * must bring a new array, as a change in place would not be noticed.
 */
const charactersOfStored = new WeakMap<object, readonly CharacterRecord[]>()

/** The project's characters, the first of each id. Always the same records, as portraits are remembered per record. */
export function readCharacters(stored: unknown): readonly CharacterRecord[] {
  if (!Array.isArray(stored)) return []
  return getOrCreate(charactersOfStored, stored, () => {
    const characters = stored.filter(isRecord).map(normalizeCharacterRecord)
    // Characters without an id are told apart by the object itself, so two nameless-id speakers
    // both remain.
    return distinctBy(characters, (character) => character.id || character)
  })
}

/**
 * Makes sound the names, lists and pictures that are read without a normaliser of their own; one who only speaks may be
 * stored without expressions. All other fields stay as authored, for their own readers.
 */
export function normalizeCharacterRecord(raw: Readonly<UnknownRecord>): CharacterRecord
/**
 * The looser return type belongs to the implementation alone; callers see the signature above,
 * which vouches for fields that are not checked here.
 */
export function normalizeCharacterRecord(raw: Readonly<UnknownRecord>): object {
  const { portraitSkinConfig: skinConfig, portraitProfiles, nameVariants, portraitLayout } = raw
  // The checked fields must follow the spread, or the raw values would win. `id` and `expressions`
  // are there even for an empty record.
  return presentMembers({
    ...raw,
    id: readId(raw.id),
    name: optionalText(raw.name),
    expressions: readList(raw.expressions).filter(isRecord).map(normalizeExpression),
    portraitSkinConfig: isRecord(skinConfig) ? normalizeSkinConfig(skinConfig) : undefined,
    portraitProfiles: Array.isArray(portraitProfiles) ? portraitProfiles.filter(isRecord) : undefined,
    nameVariants: Array.isArray(nameVariants) ? nameVariants.filter(isRecord).map(normalizeNameVariant) : undefined,
    portraitLayout: isRecord(portraitLayout) ? portraitLayout : undefined,
    differentialDialoguePortrait: normalizeDialoguePicture(raw.differentialDialoguePortrait),
  })
}

/**
 * A name of 7 becomes an empty text, not a missing one, so `name` and `assetPath` can be read as
 * text.
 */
function normalizeExpression(raw: UnknownRecord) {
  return presentMembers({
    ...raw,
    name: readText(raw.name),
    assetPath: readText(raw.assetPath),
    presentation: isRecord(raw.presentation) ? raw.presentation : undefined,
    avatarCrop: readPortraitCrop(raw.avatarCrop),
    dialoguePortrait: normalizeDialoguePicture(raw.dialoguePortrait),
    dialoguePortraitOptimization: normalizeDialoguePicture(raw.dialoguePortraitOptimization),
  })
}

function normalizeDialoguePicture(raw: unknown) {
  if (!isRecord(raw)) return undefined
  // Each half stands alone: a picture with a bad path and a good crop keeps the crop.
  return presentMembers({ ...raw, assetPath: optionalText(raw.assetPath), crop: readPortraitCrop(raw.crop) })
}

function normalizeNameVariant(raw: UnknownRecord) {
  return presentMembers({
    ...raw,
    value: anyText(raw.value),
    fallback: anyText(raw.fallback),
    variableKey: anyText(raw.variableKey),
  })
}

/**
 * `skins` becomes a list even when absent. Whether the default is among them is left to
 * `resolveSkin`.
 */
function normalizeSkinConfig(raw: UnknownRecord) {
  return presentMembers({
    ...raw,
    skins: readList(raw.skins).filter(isFilledText),
    defaultSkin: optionalText(raw.defaultSkin),
  })
}
