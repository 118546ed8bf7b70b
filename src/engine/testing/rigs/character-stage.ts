/*
 * Builds a test engine with real character parts, starts its subsystems, and hands out the pieces
 * with helpers to look at the stage. `seek` replays steps as a jump through the story does, and
 * `picture` turns the sprites into plain data that tests can compare. The moving variant adds
 * slots and fake timers on top of the same stage.
 */
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { QEVCustomSlotSystem } from '@engine/components/slots/custom-slot-system'
import { QEVCharacterSystem } from '@engine/stage/character/character-system'
import { StageRenderSubsystem } from '@engine/stage/direction/projection/stage-render-subsystem'
import { StageDirector } from '@engine/stage/direction/stage-director'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { StageSprite } from '@engine/types/sprite'
import { onTestFinished, vi } from 'vitest'
import { createTestEngine, type TestEngineOptions } from '../test-engine'

/** The real character system, layer, director and projection on a stage of 1920 by 1080, without a canvas. */
export async function createCharacterStage({ parts, config }: TestEngineOptions = {}) {
  // The caller's config and parts are spread last, so they win over the ones given here.
  const testEngine = createTestEngine({
    config: { width: 1920, height: 1080, ...config },
    parts: {
      NormalCharacter: (engine) => new QEVCharacterLayer(engine),
      CharacterSystem: (engine) => new QEVCharacterSystem(engine),
      StageDirector: () => new StageDirector(),
      stageRender: (engine) => new StageRenderSubsystem(engine),
      ...parts,
    },
  })
  const { engine, scripting } = testEngine
  await engine.initSubSystems()
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  // A caller's `parts` can put another system in this place. The check stops early then, and also
  // gives `seek` the type whose methods it calls.
  if (!(characters instanceof QEVCharacterSystem)) throw new Error('The character system was replaced.')
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const layer = engine.getRenderLayer('NormalCharacter')

  // Throws for an unknown id, so a test fails at the lookup and not later on an undefined sprite.
  function sprite(id: string): StageSprite {
    const found = layer.getSprite(id)
    if (!found) throw new Error(`${id} is not on stage.`)
    return found
  }

  /** Replays and commits in the script runtime's order. */
  async function seek(replay: () => unknown): Promise<void> {
    // Both seek flags go up before the replay and come down only after the director's batch and
    // the character transaction are complete, so that all steps in between run in seek mode.
    scripting.inSeek = true
    layer.setSeekMode(true)
    director.beginSeekPresentationBatch()
    characters.beginSeekCharacterTransaction()
    await replay()
    // This order matters: textures are awaited before the pending characters are flushed, and the
    // final ones are prepared after the director's batch but before the transaction completes.
    await characters.preflightPendingSeekCharacterTextures()
    await characters.flushPendingSeekCharacters()
    director.completeSeekPresentationBatch()
    await characters.prepareFinalSeekCharacterTextures()
    characters.completeSeekCharacterTransaction()
    layer.setSeekMode(false)
    scripting.inSeek = false
  }

  /** What a player would see of everybody on stage, by id. */
  const picture = () => Object.fromEntries(layer.getSpriteList().map((shown) => [shown.id, describe(shown)]))

  return { ...testEngine, characters, director, layer, sprite, seek, picture }
}

/** The same stage with the real slots, which make entries and exits take time, and with fake timers to move it. */
export async function createMovingCharacterStage() {
  // Comes before the stage is built, so that timers started during setup are fake too.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const stage = await createCharacterStage({ parts: { CustomSlotSystem: (engine) => new QEVCustomSlotSystem(engine) } })
  /** Frames come every 16 ms. */
  async function pass(ms: number): Promise<void> {
    // The tweens are updated once, after the whole time has passed. `pass(160)` gives them one
    // update, ten calls of `pass(16)` give them ten.
    await vi.advanceTimersByTimeAsync(ms)
    stage.engine.sceneTweenGroup.update()
  }
  return { ...stage, pass }
}

/**
 * Rounds position and scale to four places, so that 0.30000000000000004 and 0.3 compare as equal.
 */
function describe(sprite: StageSprite) {
  const { x, y, scaleX, scaleY, alpha, rotation, visible } = sprite
  const [roundedX, roundedY, across, down] = [x, y, scaleX, scaleY].map((value) => Number(value.toFixed(4)))
  // Has to come before the label is read, so that `uri` tells the texture as it stands after this
  // call.
  sprite.forceLoadTexture()
  return { uri: sprite.texture.label, x: roundedX, y: roundedY, scaleX: across, scaleY: down, alpha, rotation, visible }
}
