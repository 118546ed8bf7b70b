import { isObjectCameraProperty } from '@engine/content/stage/camera'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import type { CharacterShowData } from '@engine/types/character'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageAnimationCharacterTarget, StageAnimationClip } from '@engine/types/stage-clip'
import { log } from './log'
import { getStageAnimationSprite } from './targets'

/** Thrown by the commit hook to abandon a show that nobody waits for any more. */
const STALE_STAGE_ANIMATION_CHARACTER_PREPARATION = new Error('The clip no longer needs this portrait.')

/** The camera fields that reach a character only once it is bound to the camera. */
const PROJECTED_CAMERA_FIELDS: readonly string[] = ['offsetX', 'offsetY', 'zoom', 'focalDistance', 'blurStrength']

/**
 * Shows the portraits that the clip's tracks name, then binds the characters that its camera must move.
 * Returns null when nothing had to be shown, so that the clip can start in the same tick. Never rejects for a portrait.
 */
export function prepareStageAnimationCharacters(
  engine: QEVEngine,
  clip: StageAnimationClip,
  isCurrent: () => boolean,
): Promise<void> | null {
  if (!isCurrent()) return null
  // The portraits load together but appear in the clip's order: whoever is shown last stands in front.
  const shows: Promise<void>[] = []
  for (const target of portraitTargetsOf(clip)) {
    const show = showIfNeeded(engine, target, { ready: Promise.all(shows), isCurrent })
    if (show) shows.push(show)
  }
  const bind = () => {
    if (isCurrent()) bindVisibleCharactersForStageAnimationCamera(engine, clip)
  }
  if (shows.length > 0) return Promise.all(shows).then(bind)
  bind()
  return null
}

function portraitTargetsOf({ tracks }: StageAnimationClip): StageAnimationCharacterTarget[] {
  const byId = new Map<string, StageAnimationCharacterTarget>()
  for (const track of tracks) {
    if (track.keyframes.length === 0 || isObjectCameraProperty(track.property)) continue
    for (const target of stageAnimationTrackTargets(track)) {
      if (target.kind === 'character' && (target.assetPath || target.differential)) byId.set(target.characterId, target)
    }
  }
  return [...byId.values()]
}

function showIfNeeded(
  engine: QEVEngine,
  target: StageAnimationCharacterTarget,
  { ready, isCurrent }: { ready: Promise<unknown>; isCurrent: () => boolean },
): Promise<void> | undefined {
  const { characterId: id, assetPath: uri = '', expressionName, flipX, sequence, spine, live2d, differential } = target
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  // A character that is still leaving has a sprite, but a load would find it gone.
  const sprite =
    characters.getCharacterVisibility(id) === undefined ? undefined : getStageAnimationSprite(engine, target)
  const snapshot = engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
  const listed = sprite && snapshot.characters.find((character) => character.id === id)
  const isSamePicture = !differential && listed?.assetPath === uri && listed.expression === (expressionName ?? '')
  if (sprite && isSamePicture && (flipX === undefined || flipX === sprite.isHorizontallyFlipped())) return undefined

  const data: CharacterShowData = {
    ...{ id, uri, sequence, spine, live2d, differential, flipX },
    expression: expressionName,
    animated: false,
    cameraBound: true,
    cameraDistance: listed?.cameraDistance ?? 1,
    ...(!sprite && { position: '(center,center)', anchor: 'center' }),
  }
  const commit = () => {
    if (!isCurrent()) throw STALE_STAGE_ANIMATION_CHARACTER_PREPARATION
  }
  const options = sprite && { preserveExistingSize: true, preserveExistingVisibility: true }
  return characters.showCharacter(data, { ready, commit }, options).catch((error: unknown) => {
    if (error !== STALE_STAGE_ANIMATION_CHARACTER_PREPARATION) log.warn(`无法准备立绘 ${id}（${uri}）:`, error)
  })
}

function bindVisibleCharactersForStageAnimationCamera(engine: QEVEngine, clip: StageAnimationClip): void {
  const movesCamera = clip.tracks.some(
    ({ target, property, keyframes }) =>
      target.kind === 'camera' && keyframes.length > 0 && PROJECTED_CAMERA_FIELDS.includes(property),
  )
  if (!movesCamera || framesSceneAlone(clip)) return
  engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).bindCharactersToCamera()
}

function framesSceneAlone({ events }: StageAnimationClip): boolean {
  const scopes = events.flatMap((event) =>
    event.type === 'cameraPatch' && event.patch.targets ? { time: event.time, targets: event.patch.targets } : [],
  )
  return scopes[0]?.time === 0 && !scopes.some(({ targets }) => targets.includes('characters'))
}
