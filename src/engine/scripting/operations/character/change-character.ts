import { normalizePortraitCrossfade } from '@engine/content/portrait/crossfade'
import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { CharacterPresentationHooks, CharacterShowData } from '@engine/types/character'
import type { DialogueSpeakerPortrait, PreparedSpeakerPortrait } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType, type PreloadResource } from '@engine/types/operation'
import { DEFERRED, StageNode } from '../stage-node'
import { portraitResources } from './portrait-resources'
import { resolveShowData } from './resolve-show-data'

/** Shows a character, or changes the one that stands under its id. */
export class OPChangeCharacter extends StageNode<CharacterShowData> {
  constructor(data: CharacterShowData) {
    super(OPType.OP_ShowCharacter, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { placementTransition: _glide, speakerPortraitTransition, ...data } = resolveShowData(engine, this.data)
    const portrait = data.synchronizedSpeakerPortrait
    const crossfade = normalizePortraitCrossfade(speakerPortraitTransition)
    const speaker = portrait && crossfade ? { ...portrait, transitionMs: crossfade.durationMs } : portrait
    const hooks = speaker === undefined ? undefined : this.synchronizeSpeaker(engine, speaker)
    await engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).showCharacter(data, hooks)
  }

  protected async replay(engine: QEVEngine): Promise<void> {
    const data = withoutTransitions(resolveShowData(engine, this.data))
    const { synchronizedSpeakerPortrait: speaker } = data
    // The box takes the layers that the line leaves open from the portrait before it, which in play is this one.
    if (speaker) engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).controller.deferSpeakerPortraitForSeek(speaker)
    await engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).showCharacter(data, undefined, DEFERRED)
  }

  override getPreloadResources(engine: QEVEngine): PreloadResource[] {
    return portraitResources(resolveShowData(engine, this.data))
  }

  override getPreloadURIs(): string[] {
    return portraitTexturePaths(this.data)
  }

  /** Both portraits change on one frame. A speaker portrait that fails does not keep the character off the stage. */
  private synchronizeSpeaker(engine: QEVEngine, portrait: DialogueSpeakerPortrait | null): CharacterPresentationHooks {
    const { controller } = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    // Without it, a load would have to wait for a picture of the story that is being left.
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    let prepared: PreparedSpeakerPortrait | undefined
    return {
      ready: this.tolerate(async () => {
        prepared = await controller.prepareSpeakerPortrait(portrait, signal)
      }),
      commit: () => {
        if (prepared && !signal.aborted) controller.commitPreparedSpeakerPortrait(prepared)
      },
    }
  }
}

/** Changes a character only if it is on stage. */
export class OPUpdateCharacter extends OPChangeCharacter {
  constructor(data: CharacterShowData) {
    super(data)
    this.type = OPType.OP_UpdateCharacter
  }

  protected override async play(engine: QEVEngine): Promise<void> {
    await engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).updateCharacter(resolveShowData(engine, this.data))
  }

  protected override async replay(engine: QEVEngine): Promise<void> {
    const { entryMotion: _entry, ...data } = withoutTransitions(resolveShowData(engine, this.data))
    await engine
      .getSubSystem(QEVEngineSubSystem.CharacterSystem)
      .updateCharacter({ ...data, replayEntryMotion: false }, DEFERRED)
  }
}

function withoutTransitions(data: CharacterShowData): CharacterShowData {
  const { placementTransition: _glide, expressionTransition: _crossfade, ...still } = data
  return { ...still, animated: false }
}
