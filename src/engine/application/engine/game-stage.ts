/** One step of the start-up chain, such as a splash screen or the script itself. */
export class QEVGameStage {
  private nextStage?: QEVGameStage

  constructor(private readonly stageResolver: () => Promise<void>) {}

  /** The link is read only after this stage has ended, so a stage appended meanwhile is still reached. */
  async runStage(): Promise<void> {
    await this.stageResolver()
    await this.nextStage?.runStage()
  }

  findTailStage(): QEVGameStage {
    return this.nextStage?.findTailStage() ?? this
  }

  appendStageToTail(stage: QEVGameStage): QEVGameStage {
    return this.findTailStage().setNextStage(stage)
  }

  setNextStage(stage: QEVGameStage): QEVGameStage {
    this.nextStage = stage
    return stage
  }
}
