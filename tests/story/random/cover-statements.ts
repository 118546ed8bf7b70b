import { filtersOf } from '@engine/application/render/filter-list'
import { StageMaskFilter } from '@engine/stage/mask/stage-mask-filter'
import { CurtainMode } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { STAGE_MASK_PLANES } from '@engine/types/stage-mask'
import type { Container } from 'pixi.js'
import { CAST } from './stage-statements'
import type { Statement } from './writer'

const MASK_IDS = ['spot', 'frame']
const TEXT_IDS = ['place', 'date']
const MASK_TARGETS = [
  ...CAST.map((characterId) => ({ kind: 'character', characterId })),
  { kind: 'scene', sceneId: 'room' },
  { kind: 'sceneLayer', sceneId: 'street', layerId: 'sky' },
]

/** What covers the stage or a part of it: the curtain, floating texts and masks. */
export const COVER_STATEMENTS: Statement[] = [
  {
    weight: 3,
    write: ({ dice, block }) => [
      block('curtain', {
        op: dice.pick(['close', 'close', 'open', 'fadeInOut']),
        mode: dice.pick(Object.values(CurtainMode)),
        color: dice.pick(['#000000', '#ffffff']),
        curtainSize: dice.pick(['60', '200']),
        duration: dice.pick(['0', '100']),
      }),
    ],
  },
  {
    weight: 2,
    write: ({ dice, line }) => [
      line('floatingText', {
        floatingTextId: dice.pick([...TEXT_IDS, '']),
        blocking: dice.pick(['true', 'false']),
        recordHistory: dice.pick(['true', 'false']),
        duration: dice.pick(['0', '100', '-1']),
        inDuration: dice.pick(['0', '50']),
        outDuration: dice.pick(['0', '50']),
      }),
    ],
  },
  {
    weight: 1,
    write: ({ dice, block }) => [block('hideFloatingText', { floatingTextId: dice.pick([...TEXT_IDS, '']) })],
  },
  {
    weight: 4,
    write: ({ dice, block }) => [
      block('stageMask', {
        maskId: dice.pick(MASK_IDS),
        mode: dice.pick(['clip', 'clip', 'overlay']),
        plane: dice.pick(STAGE_MASK_PLANES),
        scope: dice.pick(['stage', 'characters', 'particles', 'selected', 'selected']),
        targetsJson: JSON.stringify(dice.some(1, 3, () => dice.pick(MASK_TARGETS))),
        shape: dice.pick(['ellipse', 'image']),
        image: dice.pick(['keyhole.png', 'lost-moon.png', '']),
        opacity: dice.pick([0, 60, 100]),
        enterDuration: dice.pick([0, 100]),
      }),
    ],
  },
  {
    weight: 2,
    write: ({ dice, block }) => [
      block('hideStageMask', { maskId: dice.pick([...MASK_IDS, '']), exitDuration: dice.pick([0, 100]) }),
    ],
  },
]

/** A load shows no floating text, so those are compared through the history alone. */
export function measureCovers(engine: QEVEngine) {
  const layers = [engine.getRenderLayer('Scene'), engine.getRenderLayer('NormalCharacter')]
  const clips = layers.flatMap((layer) => [
    ...describeClips('layer', layer.getFilterContainer()),
    ...layer.getSpriteList().flatMap(({ id, rawSprite }) => describeClips(id, rawSprite)),
  ])
  const curtain = engine.getRenderLayer('Curtain').getInspectionSnapshot()
  return {
    // An open one still knows how it was closed.
    curtain: curtain.opened ? undefined : curtain,
    overlays: engine.getSubSystem(QEVEngineSubSystem.StageMaskSystem).getOverlaySnapshot(),
    clips: clips.sort(),
  }
}

function describeClips(name: string, object: Container | undefined): string[] {
  return (object ? filtersOf(object) : [])
    .filter((filter) => filter instanceof StageMaskFilter)
    .map(({ resources }) => {
      const { uShape, uOpacity } = resources.maskUniforms.uniforms
      return `${name}: shape ${uShape} at ${uOpacity}`
    })
}
