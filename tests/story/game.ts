import { collectArchiveState } from '@engine/application/archive/archive-state'
import { readDialogue } from '@engine/components/dialogue-box/advance-line'
import { QEVDialogueSystem } from '@engine/components/dialogue-box/dialogue-system'
import { TextPacer } from '@engine/components/reading/text-pacer'
import { snapshotArchiveForRestore } from '@engine/scripting/runtime/restore/archive-snapshot'
import { attachBarePage } from '@engine/testing/fakes/bare-page'
import type { ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { ContentUIStatus } from '@engine/types/kinds'
import { vi } from 'vitest'
import type { PlayerEngineHandle } from '../../src/studio/player/start/engine-session'
import { ScriptedSlots } from './scripted-slots'

const FRAME_MS = 100
/** In the game's time. No sample goes on by itself for this long. */
const PATIENCE_MS = 30 * 60_000
/** Code that is fetched at its first use takes real time, which the game's time runs ahead of on a busy machine. */
const FRAMES_BETWEEN_FETCHES = 600

/** Awaits work that needs the fake timers to move. */
export async function whileTimePasses<Result>(work: Promise<Result>): Promise<Result> {
  let isSettled = false
  void Promise.allSettled([work]).then(() => {
    isSettled = true
  })
  for (let passed = 1; !isSettled; passed++) {
    if (passed > PATIENCE_MS / FRAME_MS) throw new Error('The work never ends.')
    if (passed % FRAMES_BETWEEN_FETCHES === 0) await vi.dynamicImportSettled()
    await vi.advanceTimersByTimeAsync(1)
  }
  return work
}

/** A running engine and the player before it. Time passes only while one of its methods is awaited. */
export class Game {
  readonly scripting
  private readonly line
  private readonly page
  private readonly slots: ScriptedSlots
  private handle?: PlayerEngineHandle
  private failure: unknown
  private pauses = 0
  private keyWaits = 0

  /** Takes the place of the game view, so it must be made before the first line runs. */
  constructor(readonly engine: QEVEngine) {
    const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
    const slots = engine.getInternalSystemSlotHost()
    if (!(dialogue instanceof QEVDialogueSystem && slots instanceof ScriptedSlots)) throw new Error('Wrong parts.')
    this.scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    this.line = readDialogue(dialogue.controller)
    this.page = attachBarePage(engine)
    this.slots = slots

    const element = () => document.createElement('div')
    dialogue.controller.attachElements(element(), element(), element(), element(), element())
    const pacer = new TextPacer(this.line)
    engine.onDestroy(() => pacer.destroy())
    const pause = engine.pause.bind(engine)
    engine.pause = (node) => {
      this.pauses++
      return pause(node).finally(() => this.pauses--)
    }
    const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
    const waitForAction = input.waitForAction.bind(input)
    input.waitForAction = (id, signal) => {
      this.keyWaits++
      return waitForAction(id, signal).finally(() => this.keyWaits--)
    }
  }

  /** The lines that wait for a press and the screens that wait for an answer. */
  get waiting(): number {
    return this.pauses + this.slots.open.size
  }

  get isAsked(): boolean {
    return this.slots.open.size > 0
  }

  get isOver(): boolean {
    return !this.scripting.isRunning() && !this.engine.isPreparingReload()
  }

  /** The question, the line or the last paragraph before the player. */
  get text(): string | undefined {
    const [question] = this.slots.open
    const paragraph = this.engine.getSubSystem(QEVEngineSubSystem.ParagraphSystem).getCurrentParagraphText()
    const line = this.engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).getCurrentLine()
    return question?.text ?? paragraph ?? line?.text
  }

  /** The snapshot lists only the characters that are bound to the camera; both lists run from back to front. */
  get stage() {
    const { scene, characters } = this.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
    const sprites = this.engine.getRenderLayer('NormalCharacter').getSpriteList()
    for (const sprite of sprites) sprite.forceLoadTexture()
    return {
      scene: scene.id,
      characters: sprites.map(({ id, texture, visible }) => ({ id, picture: texture.label, visible })),
      cameraBound: characters.map(({ id }) => id),
    }
  }

  get loopingSounds() {
    const { tracks } = this.engine.getSubSystem(QEVEngineSubSystem.SoundSystem).getInspectionSnapshot()
    const looping = tracks.filter(({ loop, playing }) => loop && playing)
    // By track, since two of them may play one file.
    return Object.fromEntries(
      looping.map(({ type, id, uri, authorVolume }) => [`${type} ${id}`, { uri, authorVolume }]),
    )
  }

  /** From now on a failing run fails the test. */
  attend(handle: PlayerEngineHandle): void {
    this.handle = handle
    handle.ended.catch((error) => {
      this.failure = error
    })
  }

  quit(): void {
    this.handle?.destroy()
  }

  /** Hurries through the line or the whole page and lets time pass, until the story needs the player or has ended. */
  settle(): Promise<void> {
    return this.readOn(false)
  }

  /** Answers or presses, and then presses in every frame, whatever is still going on, until the player is needed again. */
  async hurry(option = 0): Promise<void> {
    this.press(option)
    await this.readOn(true)
  }

  private async readOn(isHasty: boolean): Promise<void> {
    await this.pass(0)
    for (let frames = 1; !this.isOver && !this.isAsked; frames++) {
      if (frames > PATIENCE_MS / FRAME_MS) throw new Error(`The story hangs at: ${this.text}`)
      if (frames % FRAMES_BETWEEN_FETCHES === 0) await vi.dynamicImportSettled()
      const status = this.isReadByPlayer ? this.reading.getStatus() : undefined
      const isWhole = status === ContentUIStatus.WaitingForInput && !this.page.hasMoreParagraphs()
      if (isWhole && this.pauses > 0) return
      if (status && (isHasty || !isWhole)) this.press()
      if (this.keyWaits > 0) this.pressKey()
      await this.pass(FRAME_MS)
    }
  }

  async pass(ms: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(ms)
    if (this.failure) throw this.failure
    // As in the page, tweens get no frames during a seek.
    if (this.scripting.hasActiveSeekBoundary()) return
    this.engine.sceneTweenGroup.update()
    this.engine.uiTweenGroup.update()
  }

  /** Answers the open question, or else presses once on the text. */
  press(option = 0): void {
    const [question] = this.slots.open
    if (question) question.answer(option)
    else void this.reading.advance()
  }

  /** For the waits that have no text to press on. */
  private pressKey(): void {
    const input = this.engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
    const [key = ''] = input.getActiveKeysForAction(BuiltinInputAction.Advance)
    input.dispatchAction(key, new KeyboardEvent('keydown', { key }))
  }

  async advance(option = 0): Promise<void> {
    this.press(option)
    await this.settle()
  }

  /** Through JSON, as a save file goes. */
  async save(): Promise<ArchiveRecord> {
    return snapshotArchiveForRestore(JSON.parse(JSON.stringify(await collectArchiveState(this.engine))))
  }

  async load(save: ArchiveRecord): Promise<void> {
    await whileTimePasses(this.engine.reloadFromArchive(save))
    await this.settle()
  }

  private get reading() {
    return this.page.getStatus() === ContentUIStatus.Destroyed ? this.line : this.page
  }

  private get isReadByPlayer(): boolean {
    const { engine, scripting } = this
    const isPaced = scripting.isInSkipMode() || scripting.isInAutoMode() || scripting.isPerformanceInputLocked()
    return !isPaced && !engine.isPreparingReload() && !scripting.hasActiveSeekBoundary()
  }
}
