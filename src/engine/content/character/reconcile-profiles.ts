/*
 * Keeps a character's profile list, its default profile and the profile id of each expression
 * consistent with one another. Profiles are first copied and given ids, then each expression is
 * matched to one, which may add to that same list. Only afterwards can the default be settled, and
 * with it the flags that say which expressions follow the default. The given record is not
 * changed.
 */
import { deepEqual } from '@engine/base/records'
import type { CharacterExpression, CharacterPortraitProfile, CharacterRecord } from '@engine/types/character-record'
import { isOneOf, readList } from '../read'
import { resolveSequenceTimeline } from './expression-sequence'
import {
  activate,
  characterPortraitResourceIdentity,
  ensureProfile,
  IMAGE_PROFILE_NAME,
  PORTRAIT_RESOURCE_KINDS,
  profileMatches,
  stableProfileId,
  usableProfile,
} from './profile'

/**
 * Gives every expression the profile of what it shows. Where `earlier` reveals that only the choice of profile
 * changed, the presentation follows the profile instead. Returns the very same record when all was consistent.
 * @public For an editor, after each change of a character.
 */
export function reconcileCharacterPortraitProfiles(
  character: CharacterRecord,
  earlier?: CharacterRecord,
): CharacterRecord {
  // A private copy that the steps below share and extend.
  const profiles = identifiedProfiles(character)
  const frames = sequenceChildren(character)
  const assigned = character.expressions.map((expression) => {
    // Expressions are paired by name, so a renamed one counts as new and has no former profile.
    const before = earlier?.expressions.find(({ name }) => name === expression.name)
    return assignProfile(expression, before, profiles, frames.has(expression.name))
  })
  // Must come after the assignment, which may itself have added a usable profile. The result is
  // ignored because the list is extended in place.
  if (!profiles.some(usableProfile)) ensureProfile(profiles, { name: IMAGE_PROFILE_NAME })

  // An empty id counts as none, hence `||` and not `??`.
  const defaultId =
    character.defaultPortraitProfileId ||
    assigned.find(({ portraitProfileId }) => portraitProfileId)?.portraitProfileId ||
    profiles.find(usableProfile)?.id
  const expressions = assigned.map((expression) => {
    if (frames.has(expression.name)) return { ...expression, portraitProfileFollowsDefault: false }
    // A flag that is already set is kept. It is worked out only once, so a later change of default
    // does not turn a follower into a non-follower.
    if (!expression.portraitProfileId || expression.portraitProfileFollowsDefault !== undefined) return expression
    return { ...expression, portraitProfileFollowsDefault: expression.portraitProfileId === defaultId }
  })

  const reconciled = { ...character, portraitProfiles: profiles, defaultPortraitProfileId: defaultId, expressions }
  return deepEqual(reconciled, character) ? character : reconciled
}

function identifiedProfiles({ portraitProfiles }: CharacterRecord): CharacterPortraitProfile[] {
  const profiles = Array.isArray(portraitProfiles) ? structuredClone(portraitProfiles) : []
  for (const profile of profiles) {
    // Entries that are null or of an unknown kind are left as they are, and an existing id is
    // never replaced, since expressions refer to it.
    if (!profile || profile.id || !isOneOf(profile.type, PORTRAIT_RESOURCE_KINDS)) continue
    profile.id = stableProfileId(characterPortraitResourceIdentity(profile.presentation), profiles)
  }
  return profiles
}

/** The names of the expressions that serve as frames: they must stay images whatever the default profile is. */
function sequenceChildren({ expressions }: CharacterRecord): Set<unknown> {
  // Names may come from the plain list or from timeline blocks, and both count. The set holds
  // unknown values because the stored names are not checked here.
  return new Set(
    expressions.flatMap(({ presentation }) => {
      if (presentation?.type !== 'sequence') return []
      const timeline = Array.isArray(presentation.timeline) ? resolveSequenceTimeline(presentation) : []
      return [
        ...readList(presentation.frameExpressionNames),
        ...timeline.flatMap((block) => (block.type === 'frame' ? block.expressionName : [])),
      ]
    }),
  )
}

function assignProfile(
  expression: CharacterExpression,
  before: CharacterExpression | undefined,
  profiles: CharacterPortraitProfile[],
  isFrame: boolean,
): CharacterExpression {
  const chosen = profiles.find((profile) => usableProfile(profile) && profile.id === expression.portraitProfileId)
  const formerId = before?.portraitProfileId
  // Same presentation but another profile id means that the user switched profiles. Frames are
  // excluded, as they must stay images.
  if (
    chosen &&
    before &&
    !isFrame &&
    formerId !== chosen.id &&
    deepEqual(expression.presentation, before.presentation)
  ) {
    // The former id is put back so that `activate` sees which profile is being left as well as the
    // one to enter.
    return activate({ ...expression, portraitProfileId: formerId }, chosen)
  }
  if (chosen && profileMatches(chosen, expression.presentation)) return expression

  // From here the presentation decides, and the profile is found or made to fit it.
  const profile = ensureProfile(profiles, expression)
  if (!profile) return expression
  const moved = { ...expression, portraitProfileId: profile.id }
  if (chosen) moved.portraitProfileFollowsDefault = false
  if (formerId && formerId !== profile.id) {
    // If `plain` goes from an image to a skeleton, this is the image profile's id with null. It is
    // spread last below, so it replaces an older memory of that profile.
    const left = { [formerId]: before?.presentation ?? null }
    moved.portraitProfileStates = structuredClone({ ...expression.portraitProfileStates, ...left })
    moved.portraitProfileFollowsDefault = false
  }
  return moved
}
