import { isRecord, ownValue } from '@engine/base/records'
import { sha256Hash } from '@engine/base/sha256'
import type {
  CharacterExpression,
  CharacterPortraitProfile,
  CharacterRecord,
  ExpressionPresentation,
  PortraitResourceKind,
} from '@engine/types/character-record'
import { isFilledText, presentMembers } from '../members'
import { hasDifferentialAssembly } from '../portrait/poses'
import { isOneOf, readOneOf } from '../read'

export const PORTRAIT_RESOURCE_KINDS: readonly PortraitResourceKind[] = ['image', 'spine', 'live2d', 'differential']
export const IMAGE_PROFILE_NAME = '图片'

/** The fields that name the resource; two presentations that agree in them share a profile. */
const IDENTITY_KEYS = {
  spine: ['type', 'dynamicAssetId', 'runtimeVersion', 'skeletonAssetPath', 'atlasAssetPath', 'textureAssetPaths'],
  live2d: ['type', 'dynamicAssetId', 'modelAssetPath', 'fileAssetPaths'],
  differential: ['type', 'groupId'],
}

/** The fields that an expression chooses for itself, and keeps whatever the profile says. */
const STATE_KEYS = {
  spine: ['animationName', 'skinName', 'loop', 'defaultMixDuration', 'additionalTracks', 'lipSync'],
  live2d: ['motionName', 'expressionName', 'controls', 'loop', 'lipSync'],
  differential: [
    'selections',
    'folderVisibility',
    'rectOverrides',
    'assembly',
    'skinGroupIds',
    'skinSelections',
    'skinFolderVisibility',
  ],
}

type Presentation = ExpressionPresentation | null | undefined

/** Returns undefined for a presentation of a type that this version does not know. */
function presentationType(presentation: Presentation): PortraitResourceKind | undefined {
  if (!presentation || presentation.type === 'sequence') return 'image'
  return readOneOf(presentation.type, ['spine', 'live2d', 'differential'], undefined)
}

/** What the character is drawn from: its assembly, else its default profile, else its first expression. */
export function getCharacterPortraitResourceType(character: CharacterRecord): PortraitResourceKind {
  if (hasDifferentialAssembly(character)) return 'differential'
  const profile = character.portraitProfiles?.find(({ id }) => id === character.defaultPortraitProfileId)
  return profile?.type ?? presentationType(character.expressions[0]?.presentation) ?? 'image'
}

function canonicalText(value: unknown): string {
  return JSON.stringify(value, (_key, member: unknown) =>
    isRecord(member) ? Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1))) : member,
  )
}

function membersOf(presentation: ExpressionPresentation, wanted: (key: string) => boolean) {
  return Object.fromEntries(Object.entries(presentation).filter(([key]) => wanted(key)))
}

/** Equal for two presentations exactly when they use the same resource. */
export function characterPortraitResourceIdentity(presentation?: Presentation): string {
  const kind = presentationType(presentation)
  if (!presentation || kind === 'image') return 'image'
  return canonicalText(membersOf(presentation, (key) => !kind || IDENTITY_KEYS[kind].includes(key)))
}

function profilePresentation(profile: CharacterPortraitProfile): ExpressionPresentation | undefined {
  return profile.type === 'image' ? undefined : profile.presentation
}

export function usableProfile(profile: CharacterPortraitProfile | null | undefined): boolean {
  return (
    !!profile &&
    isFilledText(profile.id) &&
    isOneOf(profile.type, PORTRAIT_RESOURCE_KINDS) &&
    presentationType(profilePresentation(profile)) === profile.type
  )
}

export function profileMatches(profile: CharacterPortraitProfile, presentation: Presentation): boolean {
  return (
    characterPortraitResourceIdentity(profilePresentation(profile)) === characterPortraitResourceIdentity(presentation)
  )
}

/** The same resource gets the same id on every machine, so that reconciled projects do not differ needlessly. */
export function stableProfileId(identity: string, profiles: readonly (CharacterPortraitProfile | null)[]): string {
  const base = `profile-${sha256Hash(identity).slice(0, 12)}`
  let id = base
  for (let copy = 2; profiles.some((profile) => profile?.id === id); copy++) id = `${base}-${copy}`
  return id
}

/** The profile of the expression's resource; a new one is appended to `profiles`. */
export function ensureProfile(
  profiles: CharacterPortraitProfile[],
  { name, presentation }: Pick<CharacterExpression, 'name' | 'presentation'>,
): CharacterPortraitProfile | undefined {
  const type = presentationType(presentation)
  if (!type) return undefined
  const known = profiles.find((profile) => usableProfile(profile) && profileMatches(profile, presentation))
  if (known) return known

  const id = stableProfileId(characterPortraitResourceIdentity(presentation), profiles)
  const profile: CharacterPortraitProfile =
    type === 'image'
      ? { id, name: IMAGE_PROFILE_NAME, type }
      : { id, name: name || type, type, presentation: structuredClone(presentation) }
  profiles.push(profile)
  return profile
}

/** The profile's resource with the expression's own choices from `state`; undefined for a plain image. */
function compose(profile: CharacterPortraitProfile, state: Presentation): ExpressionPresentation | undefined {
  if (profile.type === 'image') return state?.type === 'sequence' ? structuredClone(state) : undefined
  const base = profile.presentation
  if (!base || !state || state.type !== base.type) return structuredClone(base)

  const stateKeys = STATE_KEYS[profile.type]
  const composed = { ...base }
  for (const key of stateKeys) Reflect.deleteProperty(composed, key)
  Object.assign(
    composed,
    membersOf(state, (key) => !Object.hasOwn(composed, key)),
  )
  if (composed.type === 'live2d' && state.type === 'live2d' && state.coreAssetPath) {
    composed.coreAssetPath = state.coreAssetPath
  }
  return structuredClone(composed)
}

/** Switches an expression to a profile, remembering what it showed on the one it leaves. */
export function activate(expression: CharacterExpression, profile: CharacterPortraitProfile): CharacterExpression {
  const { portraitProfileId: leftId, presentation: current } = expression
  const states = structuredClone({ ...expression.portraitProfileStates, ...(leftId && { [leftId]: current ?? null }) })
  const remembered = ownValue(states, profile.id)
  const presentation = compose(profile, remembered === undefined ? current : remembered)
  return presentMembers({
    ...expression,
    presentation,
    portraitProfileId: profile.id,
    portraitProfileStates: { ...states, [profile.id]: structuredClone(presentation) ?? null },
  })
}
