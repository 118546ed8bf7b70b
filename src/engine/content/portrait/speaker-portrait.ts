import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import { normalizeDifferentialPortrait, resolveDifferentialDialoguePortraitCrop } from './differential'
import { resolveDifferentialPortraitState } from './differential-state'

/** A copy that shares nothing its owner might change. */
export function cloneSpeakerPortrait(
  portrait: DialogueSpeakerPortrait | null | undefined,
): DialogueSpeakerPortrait | null {
  if (!portrait) return null
  const { crop, differential, spine, live2d } = portrait
  const copy = { ...portrait }
  if (crop) copy.crop = { ...crop }
  if (differential) copy.differential = normalizeDifferentialPortrait(differential)
  if (live2d) copy.live2d = { ...live2d, fileAssetPaths: { ...live2d.fileAssetPaths } }
  if (spine) {
    copy.spine = { ...spine, textureAssetPaths: { ...spine.textureAssetPaths } }
    if (spine.additionalTracks) copy.spine.additionalTracks = spine.additionalTracks.map((track) => ({ ...track }))
  }
  return copy
}

/** A copy in which the layers that a layered portrait leaves open are taken over from the one before it. */
export function succeedSpeakerPortrait(
  portrait: DialogueSpeakerPortrait | null,
  previous: DialogueSpeakerPortrait | null,
): DialogueSpeakerPortrait | null {
  const copy = cloneSpeakerPortrait(portrait)
  if (!copy?.differential || copy.differentialStateResolved) return copy
  const differential = resolveDifferentialPortraitState(copy.differential, previous?.differential)
  return { ...copy, differential, differentialStateResolved: true }
}

/** A layered portrait's own crop comes first, also when it says that there is none. */
export function speakerPortraitCrop({ crop, differential }: DialogueSpeakerPortrait): DialogueSpeakerPortrait['crop'] {
  return differential ? resolveDifferentialDialoguePortraitCrop(differential, crop) : crop
}

/**
 * Whether `uri` names a picture of the speaker. A model without a still one has a blank `uri`, or its own file there.
 * A layered portrait has only its lowest part there, such as the back hair.
 */
export function hasDialoguePortraitStaticFallback({
  uri,
  spine,
  live2d,
  differential,
}: DialogueSpeakerPortrait): boolean {
  if (differential) return false
  const path = uri?.trim()
  return !!path && path !== spine?.skeletonAssetPath && path !== live2d?.modelAssetPath
}

/** Equal for portraits that look the same. */
export function dialogueSpeakerPortraitRenderKey(portrait: DialogueSpeakerPortrait, url: string): string {
  const crop = speakerPortraitCrop(portrait)
  const base = `${url}\0${crop ? [crop.x, crop.y, crop.w, crop.h].join(':') : 'full'}`
  const { spine, differential, live2d } = portrait
  if (!spine && !differential && !live2d) return base
  const files = Object.entries(live2d?.fileAssetPaths ?? {}).sort(([a], [b]) => a.localeCompare(b))
  const sortedLive2D = live2d && { ...live2d, fileAssetPaths: Object.fromEntries(files) }
  return `${base}\0${JSON.stringify({ spine, differential, live2d: sortedLive2D })}`
}
