import type { CharacterShowData } from '@engine/types/character'
import type { QEVCharacterController } from '../character-controller'
import { type PictureStep, pictureKey, type RecordedStep } from './character-steps'

export interface Replay {
  id: string
  steps: readonly RecordedStep[]
  /** The last picture, which stands in for all before it so that those need not be loaded. */
  picture: CharacterShowData | undefined
  /** The keys of the pictures that cannot be loaded. */
  missing: ReadonlySet<string>
  signal: AbortSignal
}

/**
 * Takes a character that is on stage through its recorded steps one by one. An animation may have left values on its
 * sprite, and which of those survive depends on the order of the steps, which their sum does not tell.
 */
export async function replaySteps(controller: QEVCharacterController, replay: Replay): Promise<void> {
  const { stage, styles } = controller
  const { id, steps, signal } = replay
  for (const step of steps) {
    if (signal.aborted) return
    if ('data' in step) {
      await stage.underCameras(step.cameras, signal, () => replayPictureStep(controller, step, replay))
    } else if (step.kind === 'style') await styles.set({ characterIds: [id], style: step.style })
    else if (step.kind === 'bind') {
      stage.director.bindCharactersForRealCamera({ [id]: step.distance ?? stage.findEntry(id)?.cameraDistance ?? 1 })
    }
  }
}

export function showAtOnce(controller: QEVCharacterController, data: CharacterShowData, signal: AbortSignal) {
  return controller.addCharacter(
    {
      ...data,
      animated: false,
      replayEntryMotion: false,
      expressionTransition: undefined,
      placementTransition: undefined,
    },
    undefined,
    { signal, preserveExistingVisibility: true, differentialStateResolved: true },
  )
}

async function replayPictureStep(
  controller: QEVCharacterController,
  step: PictureStep,
  { id, picture = step.data, missing, signal }: Replay,
): Promise<void> {
  const { poses, expressions } = controller
  const { uri, sequence, spine, live2d, differential, expression } = picture
  const shown = { uri, sequence, spine, live2d, differential, expression, expressionTransition: undefined }
  if (missing.has(pictureKey(step.data))) {
    // A character takes its pose before the picture is loaded, and keeps it when that fails.
    if (step.kind === 'expression') return
    const request = poses.resolveForShow(id, step.data)
    await poses.startForExistingSprite(id, request)
    poses.keepReached(id, request)
  } else if (step.kind === 'expression') await expressions.change({ ...step.data, ...shown }, signal, true)
  else await showAtOnce(controller, { ...step.data, ...shown }, signal)
}
