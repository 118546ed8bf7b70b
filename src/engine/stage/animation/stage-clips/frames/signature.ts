import type { StageAnimationClip, StageAnimationEvent } from '@engine/types/stage-clip'

/** Whether initial values captured for one clip hold for the other: keyframes, camera values and camera shakes may differ. */
export function haveSameStructure(a: StageAnimationClip, b: StageAnimationClip): boolean {
  return a === b || stageAnimationInitialSignature(a) === stageAnimationInitialSignature(b)
}

function stageAnimationInitialSignature({ tracks, events }: StageAnimationClip): string {
  const patchedFields = events.flatMap((event) => (event.type === 'cameraPatch' ? Object.keys(event.patch) : []))
  return JSON.stringify([
    tracks.map(({ id, target, targets, property }) => [id, target, targets, property]),
    [...new Set(patchedFields)].sort(),
    events.flatMap(structureOf),
  ])
}

/** Leaves out what only an editor's timeline shows. */
function structureOf(event: StageAnimationEvent): object[] {
  switch (event.type) {
    case 'cameraPatch':
    case 'cameraShake':
      return []
    case 'objectCameraPatch':
    case 'objectShake':
      return [event]
    case 'sceneCue':
      return [{ ...event, duration: undefined, sceneName: undefined }]
    case 'particleCue':
      return [{ ...event, stackOrder: undefined, options: undefined }]
    case 'audioCue':
      return [{ ...event, stackOrder: undefined }]
  }
}
