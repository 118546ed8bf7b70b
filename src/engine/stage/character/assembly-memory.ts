import { dropAbsent } from '@engine/base/records'
import { resolveRuntimeDifferentialPortrait } from '@engine/content/portrait/differential-state'
import type { QEVEngine } from '@engine/types/engine'
import type { CharacterAssemblyState, DifferentialPortraitConfig } from '@engine/types/portrait'

/** The pose and slots each layered character last had, so that its next portrait goes on from there. */
export class AssemblyMemory {
  /** Entries are copied on the way in and out and never edited, so a baseline may share them. */
  private states = new Map<string, CharacterAssemblyState>()
  private seekBaseline?: Map<string, CharacterAssemblyState>
  private generation = 0

  constructor(private readonly engine: QEVEngine) {}

  get(characterId: string): CharacterAssemblyState | undefined {
    return dropAbsent(this.states.get(characterId))
  }

  resolve(
    portrait: DifferentialPortraitConfig | undefined,
    previous: DifferentialPortraitConfig | undefined,
  ): DifferentialPortraitConfig | undefined {
    const remembered = portrait?.assembly && this.get(portrait.assembly.characterId)
    return resolveRuntimeDifferentialPortrait(this.engine, portrait, previous, remembered)
  }

  remember(portrait: DifferentialPortraitConfig | undefined): void {
    if (!portrait?.assembly?.state) return
    const { characterId, state } = portrait.assembly
    this.states.set(characterId, { characterId, state: dropAbsent(state) })
  }

  /** For a request that loads first: the answer turns false once a seek or a reset has taken the memory over. */
  watch(): () => boolean {
    const { generation } = this
    return () => this.generation === generation
  }

  reset(): void {
    this.generation++
    this.states.clear()
    this.seekBaseline?.clear()
  }

  beginSeek(): void {
    this.generation++
    this.markSeekCommitted()
  }

  /** What is on stage stays there when the seek is discarded, so the memory of it must too. */
  markSeekCommitted(): void {
    this.seekBaseline = new Map(this.states)
  }

  completeSeek(): void {
    this.seekBaseline = undefined
  }

  discardSeek(): void {
    this.generation++
    this.states = this.seekBaseline ?? this.states
    this.seekBaseline = undefined
  }
}
