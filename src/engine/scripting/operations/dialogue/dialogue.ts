import type { CameraPatch } from '@engine/types/camera'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  type DialogueNode,
  type DialogueRestoreAnchor,
  type NarrationSnapshot,
  type OPNode,
  OPType,
  type PreloadResource,
} from '@engine/types/operation'
import { ParseMode, type TypewriterCamera } from '@engine/types/text-reveal'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { dialogueContentParser } from '@engine/ui/text/markup'
import { OPSetCharacterStyle } from '../character/character-presentation'
import { ContentNodeBase } from './content-node'
import { createDialogueCameraCommand } from './inline-cameras'
import { hasPicture, hidesSpeaker, isSpeakerOnStage } from './line-portraits'
import { lineResources, lineTextures } from './line-resources'
import { type LineManner, LineRun } from './line-run'
import { createReplaySafeNarrationSnapshot, isResolvedLine } from './narration-snapshot'
import { skipsUnreadText, wasReadBefore } from './read-marks'
import {
  createResolvedDialogueData,
  createResolvedRuntimeSkinData,
  createVariableLineContentResolver,
  hasComputedVariables,
  localizedText,
  type ResolvedLine,
} from './resolve-line'

export interface LinePresentation extends LineManner {
  /** Holds the script until the player advances. */
  pauseAfter: boolean
  /** Shown as it is, in place of the line resolved now. */
  snapshot?: ResolvedLine
}

const LIVE: LinePresentation = {
  animated: true,
  synchronized: true,
  preparesInlineChanges: true,
  asLastLine: false,
  pauseAfter: true,
}

/** One line of dialogue or narration. */
export class OPDialogue extends ContentNodeBase<OPDialogue_NodeData> implements DialogueNode {
  // Truly private: what a run leaves behind must stay out of the signature of a node that holds this one.
  #lastNarration: ResolvedLine | null = null

  /** Of a speaker's portrait-only lines, only the first has to hide the speaker while the player skips. */
  constructor(
    data: OPDialogue_NodeData,
    readonly synchronizeStageVisibilityOnSkip = hidesSpeaker(data),
  ) {
    super(OPType.OP_Dialogue, data)
  }

  run(engine: QEVEngine): Promise<void> {
    return this.present(engine, LIVE)
  }

  /** For an owner that decides by itself when the line is over. Ends once the line is revealed. */
  runWithoutPause(engine: QEVEngine, camera?: TypewriterCamera): Promise<void> {
    return this.present(engine, { ...LIVE, pauseAfter: false, camera })
  }

  override skip(engine: QEVEngine): Promise<void> {
    const synchronized = this.shouldSynchronizeStageVisibilityOnSkip(engine)
    return this.present(engine, { ...LIVE, animated: false, synchronized, preparesInlineChanges: false })
  }

  runImmediatelyAsLastDialogue(engine: QEVEngine): Promise<void> {
    return this.present(engine, { ...LIVE, animated: false, pauseAfter: false, asLastLine: true })
  }

  runAfterReplaySafeRewind(engine: QEVEngine, narration: NarrationSnapshot): Promise<void> {
    const snapshot = isResolvedLine(narration) ? narration : undefined
    return this.present(engine, { ...LIVE, animated: false, snapshot })
  }

  override async runImmediately(engine: QEVEngine): Promise<void> {
    const signal = this.beginRun(engine)
    if (this.data.standingStyles && !signal.aborted) await this.styleStanding(engine, { animated: false })
    if (signal.aborted) return
    const line = createResolvedDialogueData(engine, this.data)
    const replayed = await this.createLineRun(engine, line, signal).replay()
    if (replayed) this.#lastNarration = createReplaySafeNarrationSnapshot(this.data, line)
  }

  override shouldBreakSkipMode(engine: QEVEngine): boolean {
    if (skipsUnreadText(engine)) return false
    return !wasReadBefore(engine, this.generateDialogueContentUUID(createResolvedDialogueData(engine, this.data)))
  }

  override requiresSceneMaterialization(engine: QEVEngine): boolean {
    return this.cameraCommands().some((node) => node.requiresSceneMaterialization(engine))
  }

  override requiresCharacterMaterialization(engine: QEVEngine): boolean {
    return this.cameraCommands().some((node) => node.requiresCharacterMaterialization(engine))
  }

  override getPreloadResources(engine: QEVEngine): PreloadResource[] {
    return lineResources(engine, this.data)
  }

  override getPreloadURIs(): string[] {
    return lineTextures(this.data)
  }

  override getCameraValues(): CameraPatch[] {
    return this.cameraCommands().flatMap((command) => command.getCameraValues())
  }

  getLastReplaySafeNarrationData(): OPDialogue_NodeData | null {
    return this.#lastNarration && { ...this.#lastNarration }
  }

  /** Compared with what a save holds, which is the line without its markup. */
  getArchiveRestoreDialogueAnchor(engine: QEVEngine): DialogueRestoreAnchor | null {
    if (hasComputedVariables(this.data)) return null
    const { name, text } = createResolvedDialogueData(engine, this.data)
    return { speaker: name, text: dialogueContentParser.parse(text, ParseMode.Erase) }
  }

  /** In the language of the moment. */
  hasCameraTag(engine: QEVEngine, key: string): boolean {
    return scanDialogueCameraTags(localizedText(engine, this.data)).some((tag) => tag.key === key)
  }

  /** The authored speaker comes first, so that renaming a character in play does not turn its lines unread. */
  generateDialogueContentUUID({ characterId, name, text }: OPDialogue_NodeData = this.data): string {
    const source = characterId || this.data.characterId || this.data.name || name || ''
    return this.contentIdOf({ kind: 'line', text, source })
  }

  /** Every form that puts the line on screen goes through here. */
  protected async present(engine: QEVEngine, presentation: LinePresentation): Promise<void> {
    const signal = this.beginRun(engine)
    if (this.data.standingStyles && !signal.aborted) await this.styleStanding(engine, presentation)
    if (signal.aborted) return
    const { snapshot } = presentation
    const line = snapshot ? { ...snapshot } : createResolvedDialogueData(engine, this.data)
    const resolveContent = snapshot ? undefined : createVariableLineContentResolver(engine, this.data)
    if (!(await this.createLineRun(engine, line, signal).show(presentation, resolveContent))) return
    this.#lastNarration = createReplaySafeNarrationSnapshot(this.data, line)
    if (presentation.pauseAfter) await engine.pause(this)
  }

  private createLineRun(engine: QEVEngine, line: ResolvedLine, signal: AbortSignal): LineRun {
    return new LineRun(engine, line, {
      contentId: this.generateDialogueContentUUID(line),
      history: this.history,
      signal,
    })
  }

  private beginRun(engine: QEVEngine): AbortSignal {
    this.#lastNarration = null
    return engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
  }

  /** Skipping waits for a portrait only where the speaker could otherwise be left wrongly shown or wrongly hidden. */
  private shouldSynchronizeStageVisibilityOnSkip(engine: QEVEngine): boolean {
    const { data } = this
    if (!data.stageCharacterVisibility?.id || !hidesSpeaker(data)) return false
    if (this.synchronizeStageVisibilityOnSkip || isSpeakerOnStage(engine, data)) return true
    return !hasPicture(createResolvedRuntimeSkinData(engine, data).speakerPortrait)
  }

  private async styleStanding(engine: QEVEngine, { animated }: { animated: boolean }): Promise<void> {
    const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
    for (const styles of this.data.standingStyles?.(characters.getStandingCharacterIds()) ?? []) {
      const node = new OPSetCharacterStyle(styles)
      await (animated ? node.run(engine) : node.runImmediately(engine))
    }
    // A seek only notes them. Applied after the line's camera cues, they would take a size that a cue gives for the
    // figure's own.
    if (this.requiresCharacterMaterialization(engine)) await characters.flushPendingSeekCharacters()
  }

  private cameraCommands(): OPNode[] {
    return Object.values(this.data.inlineCameraCues ?? {})
      .flatMap((cue) => cue.commands)
      .map(createDialogueCameraCommand)
  }
}
