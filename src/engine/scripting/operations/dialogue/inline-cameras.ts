import { createDeferred, type Deferred } from '@engine/base/deferred'
import { createLogger } from '@engine/base/log'
import { ownValue } from '@engine/base/records'
import { untilAborted } from '@engine/base/signals'
import type { DialogueCameraCommand, DialogueCameraCues } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { createCameraNode } from '../camera/command'

const log = createLogger('[InlineCamera]')

interface RunningCommand {
  command: DialogueCameraCommand
  /** Never rejects. */
  completion: Promise<void>
  /** Resolved when the command has ended or has been brought to its end. */
  gate: Deferred<void>
}

/** The node of a command. It always waits for its own end; whether the line waits too is up to the cue. */
export function createDialogueCameraCommand(command: DialogueCameraCommand): OPNode {
  const node = createCameraNode(command)
  if (command.kind !== 'realCamera') node.data = { ...command.data, waitForComplete: true }
  return node
}

/** Plays the camera cues of one run of one line. */
export class DialogueInlineCameraRuntime {
  private readonly running = new Set<RunningCommand>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly cues: DialogueCameraCues,
    private readonly runSignal: AbortSignal,
  ) {}

  async trigger(key: string, immediate: boolean, signal?: AbortSignal): Promise<void> {
    const isAborted = () => this.runSignal.aborted || signal?.aborted
    const cue = ownValue(this.cues, key)
    if (!cue || isAborted()) return
    if (immediate) {
      for (const command of cue.commands) if (!isAborted()) await this.applyAtOnce(command)
      return
    }
    const ends = cue.commands.map((command) => this.start(command))
    if (cue.wait) await untilAborted(Promise.all(ends), signal)
  }

  /** Brings every running command to its end. */
  async finish(): Promise<void> {
    const running = [...this.running]
    this.running.clear()
    for (const { command, completion, gate } of running) {
      try {
        if (!this.runSignal.aborted) await this.bringToEnd(command, completion)
      } finally {
        gate.resolve()
      }
    }
  }

  /** Applies every cue of the text. Never rejects: every later save replays the line, and would be unloadable. */
  async restore(text: string): Promise<void> {
    for (const { key } of scanDialogueCameraTags(text)) {
      await this.trigger(key, true).catch((error) => this.report(error))
    }
  }

  private start(command: DialogueCameraCommand): Promise<void> {
    const completion = this.run(command).catch((error) => this.report(error))
    const entry = { command, completion, gate: createDeferred() }
    this.running.add(entry)
    void completion.then(() => {
      this.running.delete(entry)
      entry.gate.resolve()
    })
    return entry.gate.promise
  }

  /** A clip is started and ended instead of sampled, because sampling would stop every other clip. */
  private async applyAtOnce(command: DialogueCameraCommand): Promise<void> {
    if (command.kind === 'stageAnimation') await this.bringToEnd(command, this.run(command))
    else await createDialogueCameraCommand(command).runImmediately(this.engine)
  }

  private async run(command: DialogueCameraCommand): Promise<void> {
    await createDialogueCameraCommand(command).run(this.engine)
  }

  private async bringToEnd(command: DialogueCameraCommand, completion: Promise<void>): Promise<void> {
    const { engine } = this
    if (command.kind === 'shake') return engine.getSubSystem(QEVEngineSubSystem.StageDirector).finishCameraShake()
    if (command.kind !== 'stageAnimation') return this.applyAtOnce(command)
    engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).finishStageAnimationFrame(command.data.id)
    await completion
  }

  private report(error: unknown): void {
    if (!this.runSignal.aborted) log.warn('Camera command failed', error)
  }
}
