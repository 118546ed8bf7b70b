/** What each member of a segment claims on stage. Cues with a common key run in order. */
import { distinctBy } from '@engine/content/members'
import {
  isStageMaskRemoval,
  performanceFloatingTextId,
  performanceParticleEffectId,
} from '@engine/content/performance/object-ids'
import {
  CAMERA_OBJECT_KEY,
  characterObjectKey,
  DIALOGUE_BOX_OBJECT_KEY,
  PARAGRAPH_OBJECT_KEY,
  SCENE_OBJECT_KEY,
} from '@engine/content/performance/object-keys'
import { PERFORMANCE_ENGINE_DEFAULT_CHARACTER_ID } from '@engine/content/performance/segment-timing-defaults'
import { readBooleanProp, readTrimmed } from '@engine/content/read'
import { parseStageMaskTargets } from '@engine/content/stage/stage-mask'
import { parseCameraObjectTargets } from '@engine/content/stage/target'
import type { ChapterBlock } from '@engine/types/chapter'
import type { CharacterTarget } from '@engine/types/character-record'
import { parseRemoveCharacterTargets } from '../converters/character/character'
import { readCharacterTarget } from '../converters/character/lookup'
import { resolveSoundTrack } from '../converters/sound'
import { resolveStoppedVideoId, resolveVideoId } from '../converters/video'

/** Ends the key that stands for a whole family. No id contains it. */
const EVERY = '\u0000'

/** The id under which characters and videos are removed all together. */
const ALL = 'all'

const SOUND_TYPE_PREFIX = 'sound-type:'
const PERFORMANCE_OBJECT_KEYS = {
  scene: SCENE_OBJECT_KEY,
  curtain: 'curtain',
  stageMask: 'stage-mask',
  sound: (id: string) => `sound:${id}`,
  soundType: (type: string) => SOUND_TYPE_PREFIX + type,
  video: (id: string) => `video:${id || EVERY}`,
  particle: (id: string) => `particle:${id || EVERY}`,
  floatingText: (id: string) => `floating-text:${id || EVERY}`,
  screen: (target: string) => `screen:${target}`,
} as const

export interface CharacterIdOptions {
  /** The id of the character that a block means. */
  resolveCharacterId?(id: string, name: string): string
}

export function performanceBlockCharacterId({ props = {} }: ChapterBlock, options: CharacterIdOptions): string {
  return characterIdOf(readCharacterTarget(props), options)
}

export function characterIdOf({ id, name }: CharacterTarget, { resolveCharacterId }: CharacterIdOptions): string {
  return resolveCharacterId?.(id, name) ?? id
}

export function resolvePerformanceSegmentObjectKeys(block: ChapterBlock, options: CharacterIdOptions): string[] {
  const { type, props = {} } = block
  const keys = PERFORMANCE_OBJECT_KEYS
  switch (type) {
    case 'dialogue':
      return [DIALOGUE_BOX_OBJECT_KEY, ...characterKeys(performanceBlockCharacterId(block, options))]
    case 'narration':
    case 'closeDialogue':
    case 'switchDialogueStyle':
      return [DIALOGUE_BOX_OBJECT_KEY]
    case 'storyParagraph':
    case 'switchParagraphStyle':
      return [PARAGRAPH_OBJECT_KEY]
    case 'showCharacter':
    case 'updateCharacter':
      return characterKeys(performanceBlockCharacterId(block, options))
    case 'removeCharacter':
      return parseRemoveCharacterTargets(props).flatMap((target) => {
        const id = characterIdOf(target, options)
        return characterKeys(id === ALL ? EVERY : id)
      })
    case 'animateSprite':
      if (props.targetType === 'sceneLayer') return [keys.scene]
      return [characterObjectKey(readTrimmed(props.targetId, PERFORMANCE_ENGINE_DEFAULT_CHARACTER_ID))]
    case 'camera':
      return cameraKeys(block)
    case 'resetCamera':
      return [CAMERA_OBJECT_KEY]
    case 'scene':
      return readBooleanProp(props.resetCamera) ? [keys.scene, CAMERA_OBJECT_KEY] : [keys.scene]
    case 'destroyScene':
      return [keys.scene]
    case 'curtain':
      return [keys.curtain]
    case 'stageMask':
      return stageMaskKeys(block)
    case 'hideStageMask':
      return [keys.stageMask]
    case 'sound':
    case 'stopSound':
      return [keys.sound(resolveSoundTrack(props).id)]
    case 'adjustVolume': {
      const track = resolveSoundTrack(props)
      return [props.scope === 'type' ? keys.soundType(track.type) : keys.sound(track.id)]
    }
    case 'video':
      return [keys.video(resolveVideoId(props))]
    case 'stopVideo': {
      const id = resolveStoppedVideoId(props)
      return [keys.video(id === ALL ? '' : id)]
    }
    case 'particle':
      return [keys.particle(performanceParticleEffectId(block))]
    case 'floatingText': {
      const id = performanceFloatingTextId(block)
      return id ? [keys.floatingText(id)] : []
    }
    case 'hideFloatingText':
      return [keys.floatingText(performanceFloatingTextId(block))]
    case 'showExtensionUI':
    case 'hideExtensionUI': {
      const target = readTrimmed(props.target)
      return target ? [keys.screen(target)] : []
    }
    default:
      return []
  }
}

function characterKeys(id: string): string[] {
  return id ? [characterObjectKey(id)] : []
}

/** A block that names objects moves them and not the camera, but the camera blocks still take turns. */
function cameraKeys({ props = {} }: ChapterBlock): string[] {
  const objects = parseCameraObjectTargets(props.objectTargetsJson).map((target) =>
    target.kind === 'character' ? characterObjectKey(target.characterId) : PERFORMANCE_OBJECT_KEYS.scene,
  )
  return [...new Set([CAMERA_OBJECT_KEY, ...objects])]
}

export function stageMaskKeys(block: ChapterBlock): string[] {
  const { props = {} } = block
  const { scene, stageMask } = PERFORMANCE_OBJECT_KEYS
  if (isStageMaskRemoval(block) || props.mode !== 'clip') return [stageMask]
  if (props.scope !== 'selected') {
    const cutsScene = props.scope === 'scene' || props.scope === 'particles' || props.scope === 'stage'
    return cutsScene ? [stageMask, scene] : [stageMask]
  }
  const targets = parseStageMaskTargets(props.targetsJson)
  const characters = targets.flatMap((target) =>
    target.kind === 'character' ? [characterObjectKey(target.characterId)] : [],
  )
  const cutsScene = targets.some(({ kind }) => kind !== 'character')
  return [stageMask, ...(cutsScene ? [scene] : []), ...characters]
}

/**
 * Returns the keys of one segment's members, asked in their order. What addresses a whole family also gets the keys of
 * the members before it, so that a block that hides all effects waits for the one that is still appearing.
 */
export function createPerformanceObjectKeyResolver(options: CharacterIdOptions): (block: ChapterBlock) => string[] {
  const seen = new Set<string>()
  const soundKeysByType = new Map<string, Set<string>>()

  return (block) => {
    const own = resolvePerformanceSegmentObjectKeys(block, options)
    const all = own.flatMap((key) => {
      if (key.endsWith(EVERY)) return [key, ...[...seen].filter((other) => other.startsWith(key.slice(0, -1)))]
      if (key.startsWith(SOUND_TYPE_PREFIX)) {
        return [key, ...(soundKeysByType.get(key.slice(SOUND_TYPE_PREFIX.length)) ?? [])]
      }
      return [key]
    })
    for (const key of own) {
      if (key.endsWith(EVERY) || key.startsWith(SOUND_TYPE_PREFIX)) continue
      seen.add(key)
      if (key.startsWith(PERFORMANCE_OBJECT_KEYS.sound(''))) rememberSound(block, key)
    }
    return distinctBy(all, (key) => key)
  }

  function rememberSound({ props = {} }: ChapterBlock, key: string): void {
    const { type } = resolveSoundTrack(props)
    const keys = soundKeysByType.get(type) ?? new Set()
    soundKeysByType.set(type, keys.add(key))
  }
}
