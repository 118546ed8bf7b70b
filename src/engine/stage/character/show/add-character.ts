import { resolveRuntimeDifferentialPortrait } from '@engine/content/portrait/differential-state'
import type { CharacterPresentationHooks, CharacterShowData } from '@engine/types/character'
import { type Appearance, loadAppearance } from '../appearance'
import { resolveCharacterId } from '../character-ids'
import type { CharacterParts } from '../character-parts'
import { leaveRealCamera } from '../leave-real-camera'
import { cautionLog } from '../log'
import { canUpdateInPlace, resolvePortraitAddress, updateInPlace } from '../portrait-displays'
import { type CharacterPoseRequest, hasCharacterCustomPosition } from '../pose/pose-request'
import { finishExit } from '../remove-character'
import { runInBackground } from '../run-in-background'
import { changeShownCharacter } from './change-shown-character'
import { showNewCharacter } from './show-new-character'
import type { AddCharacterOptions, RunningPlacement, ShowRequest } from './show-request'

/** Shows a character, or changes the one on stage under its id. A newer request wins; this one then ends quietly. */
export async function addCharacter(
  parts: CharacterParts,
  record: CharacterShowData,
  hooks?: CharacterPresentationHooks,
  options: AddCharacterOptions = {},
): Promise<void> {
  const { stage } = parts
  const id = resolveCharacterId(record.id)
  const uri = resolvePortraitAddress(record)
  if (!uri) return cautionLog.warn(`跳过 addCharacter: uri 为空 (id=${id})`)

  finishExit(parts, id)
  if (record.cameraBound === false) leaveRealCamera(parts, id)
  const request = beginShow(parts, { ...record, id, uri }, options)
  const { data, isStale } = request
  const found = stage.getSprite(id)
  let appearance: Appearance | undefined
  try {
    if (!found || !canUpdateInPlace(found, data)) {
      appearance = await loadAppearance(stage, id, data, isStale)
      if (!appearance) return
    }
    if (hooks) await hooks.ready
    if (isStale()) return
    hooks?.commit()
    if (isStale()) return

    const sprite = stage.getSprite(id)
    if (appearance) {
      await (sprite
        ? changeShownCharacter(parts, request, sprite, appearance)
        : showNewCharacter(parts, request, appearance))
    } else if (sprite && sprite === found && updateInPlace(sprite, data)) {
      await changeShownCharacter(parts, request, sprite)
    }
  } catch (error) {
    if (!isStale()) request.giveUp()
    throw error
  } finally {
    appearance?.release()
  }
}

/** Takes the character over from whatever was moving it, before anything is loaded. */
function beginShow(
  parts: CharacterParts,
  record: CharacterShowData & { id: string; uri: string },
  options: AddCharacterOptions,
): ShowRequest {
  const { stage, motion, placements, poses } = parts
  const { id, uri } = record
  const posed = poses.resolveForShow(id, record)
  const isLatest = stage.beginRequest(id)
  // First, or the last frame of an entry would overwrite the pose.
  motion.settleEntryForReplacement(id)
  const finishGlide = placements.getFinish(id)
  const runningPlacement = takeOverPlacement(parts, id, posed.data)
  const poseReached = poses.startForExistingSprite(id, posed)
  runInBackground(poseReached, '立绘添加异步流程失败')

  const shown = stage.getSprite(id)?.getDifferentialPortraitState()
  const differential = options.differentialStateResolved
    ? record.differential
    : resolveRuntimeDifferentialPortrait(stage.engine, record.differential, shown)
  return {
    id,
    data: { ...posed.data, uri, differential },
    options,
    pose: posed.state,
    poseReached,
    runningPlacement,
    setsPlace: setsNewPlace(posed),
    giveUp() {
      if (runningPlacement === 'interrupted') finishGlide?.()
      poses.keepReached(id, posed)
    },
    isStale: () => options.signal?.aborted || !isLatest(),
  }
}

/** A line names the position of its speaker again and again. */
function setsNewPlace({ previous, data: { position } }: CharacterPoseRequest): boolean {
  return position !== undefined && (position !== previous?.presetPosition || hasCharacterCustomPosition(previous))
}

function takeOverPlacement(
  { stage, placements }: CharacterParts,
  id: string,
  data: CharacterShowData,
): RunningPlacement {
  if (!data.position && !data.replayEntryMotion) return 'untouched'
  const target = placements.getTarget(id)
  if (!data.replayEntryMotion && !data.placementTransition && target === data.position) return 'kept'
  placements.stop(id)
  stage.pendingLayoutBases.delete(id)
  return target === undefined ? 'untouched' : 'interrupted'
}
