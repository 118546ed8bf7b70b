import { isParticleEffect } from '@engine/stage/effect/particles/particle-displays'
import { fileOf } from '@engine/testing/fakes/fake-videos'
import type { QEVEngine } from '@engine/types/engine'
import type { Statement } from './writer'

/** Of videos and particle effects alike. */
const EFFECT_IDS = ['snow', 'rain', 'smoke']
/** More than the longest fade of these statements needs. */
const FADE_FRAMES = 10

export const LOST_PARTICLE_PICTURE = 'lost-flake.png'

export const EFFECT_STATEMENTS: Statement[] = [
  {
    weight: 4,
    write: ({ dice, block }) => [
      block('particle', {
        effectId: dice.pick(EFFECT_IDS),
        preset: dice.pick(['LIGHT_SNOW', 'HEAVY_RAIN', 'FIREFLY']),
        textureUri: dice.pick(['flake.png', 'leaf.png', LOST_PARTICLE_PICTURE]),
        optionsJson: JSON.stringify({ count: dice.roll(4), camera_follow: dice.oneIn(2) }),
        fadeInDuration: dice.pick(['0', '100']),
        ...(dice.oneIn(3) && { placementMode: 'scene', placementSceneId: 'room', placementLayerId: 'wall' }),
      }),
    ],
  },
  {
    weight: 2,
    write: ({ dice, block }) => [
      block('particle', {
        mode: 'hide',
        effectId: dice.pick([...EFFECT_IDS, '']),
        fadeOutDuration: dice.pick(['0', '100']),
      }),
    ],
  },
  {
    weight: 3,
    write: ({ dice, block }) => [
      block('video', {
        videoId: dice.pick(EFFECT_IDS),
        uri: dice.pick(['a.webm', 'b.webm']),
        loop: 'true',
        muted: dice.pick(['true', 'false']),
        alpha: dice.pick([undefined, '60']),
        mode: dice.pick(['mixed', 'normal']),
        layer: dice.pick(['background', 'foreground', 'overlay']),
        cameraBound: dice.pick(['true', 'false']),
        fadeInDuration: dice.pick(['0', '100']),
      }),
    ],
  },
  {
    weight: 1,
    write({ dice, block }) {
      const videoId = dice.pick(EFFECT_IDS)
      const film = block('video', { videoId, uri: 'film.webm', loop: 'false', waitForFinished: 'true' })
      // Only in play would its last picture stay.
      return [film, block('stopVideo', { videoId, guards: film.id })]
    },
  },
  {
    weight: 2,
    write: ({ dice, block }) => [
      block('stopVideo', { videoId: dice.pick([...EFFECT_IDS, '']), fadeOutDuration: dice.pick(['0', '100']) }),
    ],
  },
]

/** Particles start afresh after a load, so they are compared by what they were asked to be. */
export function measureEffects(engine: QEVEngine) {
  const scene = engine.getRenderLayer('Scene')
  // A layer without a canvas makes no frames, and a fade-out needs them to end.
  for (let frame = 0; frame < FADE_FRAMES; frame++) for (const effect of scene.getAllEffects()) effect.onUpdate(1)
  return {
    particles: scene
      .getAllEffects()
      .filter(isParticleEffect)
      .map((effect) => ({
        id: effect.getId(),
        options: effect.options,
        placement: effect.scenePlacement,
        pictures: effect.particleObjects.map(({ sprite }) => sprite.texture.label),
      })),
    videos: [...engine.getRootContainerElement().querySelectorAll('video')].map((video) => ({
      ...video.parentElement?.dataset,
      file: fileOf(video),
      isMuted: video.muted,
      isPaused: video.paused,
      look: [video.style.opacity, video.style.mixBlendMode, video.style.transform].join(),
    })),
  }
}
