import { ownValue } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import {
  createPerformanceCarry,
  registerRuntimePerformanceState,
  snapshotPerformanceCarry,
} from '@engine/content/performance/carry'
import type { SpeakingStage } from '@engine/content/performance/line/speaking-stage'
import { isRealCameraEnabled, isSpatialFocusEnabled, noPortraitMotion } from '@engine/content/performance/speaking-rule'
import { isPerformanceStateBlock, performanceStatePatch } from '@engine/content/performance/state-patch'
import { isPortraitMotionPreset } from '@engine/content/portrait/motion'
import { readNumeric } from '@engine/content/read'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterDestroyTarget, CharacterExpressionData, CharacterShowData } from '@engine/types/character'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { OPNode } from '@engine/types/operation'
import type { PerformanceCarry } from '@engine/types/performance'
import type { PortraitMotion, PortraitMotionPhase } from '@engine/types/portrait-motion'
import { scanDialogueExpressionTags } from '@engine/ui/text/inline-tags'
import { OPChangeCharacter, OPUpdateCharacter } from '../../operations/character/change-character'
import { OPSetCharacterVisibility } from '../../operations/character/character-presentation'
import { OPDestroyCharacter } from '../../operations/character/destroy-character'
import { OPDialogue } from '../../operations/dialogue/dialogue'
import { OPExecuteClosure } from '../../operations/execute-closure'
import { isAnimated } from '../converters/character/character'
import { findCharacter, readCharacterTarget, resolveStageId } from '../converters/character/lookup'
import { LineOperations } from './line-operations'
import { type ProjectPerformance, projectPerformanceOf } from './project-performance'
import { RuleInForce, usesMotionSemantics } from './rule-in-force'
import { StageRoster } from './stage-roster'
import { StagedPlacements } from './staged-placements'
import { StandingStyles } from './standing-styles'

/** Stages the characters around each line of one block list: speaking styles, focus, breath and camera. */
export interface PortraitPass {
  /** Whether entrances and exits are cuts, unless their block names a motion. */
  readonly portraitMotionOff: boolean
  /**
   * The operations to play for the block, in place of those its converter made. It writes the top-level members of
   * their `data`, and never into the portraits and nested lists there, which other operations share.
   */
  processBlock(block: ChapterBlock, nodes: OPNode[]): OPNode[]
  /** To follow every choice, condition or call. Brings this list's performance state back when an arm changed it. */
  afterNestedStructure(): OPNode[]
}

const NO_MOTION = { enter: noPortraitMotion('enter'), exit: noPortraitMotion('exit') }
const LINE_MOTION_PROP = { enter: 'entryMotionPreset', exit: 'exitMotionPreset' }

export class PortraitSpeakingStateManager implements PortraitPass {
  private readonly project: ProjectPerformance
  private readonly carry: PerformanceCarry
  private readonly rules: RuleInForce
  private readonly roster = new StageRoster()
  private readonly placements: StagedPlacements
  private readonly lines: LineOperations
  /**
   * Only counts the operations that released games have before a line. Those set the stage again only behind a part
   * that changed the performance state. As many of `lines` as go beyond that number are marked with `isRestated`.
   */
  private readonly counted: LineOperations
  private readonly standing: StandingStyles

  constructor(private readonly context: ChapterCompileContext | undefined) {
    this.project = projectPerformanceOf(context)
    this.carry = context?.performanceCarry ?? createPerformanceCarry()
    this.rules = new RuleInForce(this.project, this.carry)
    this.placements = new StagedPlacements(this.rules)
    const stage = new KnownStage(this.project, this.rules, this.roster)
    this.lines = new LineOperations(stage)
    this.counted = new LineOperations(stage)
    this.standing = new StandingStyles(this.project, this.roster)
    // This list continues another, whose last speaker may still be in focus.
    if (this.carry.touched) this.resumeStage()
  }

  get portraitMotionOff(): boolean {
    return this.rules.motionMode === 'off'
  }

  processBlock(block: ChapterBlock, nodes: OPNode[]): OPNode[] {
    switch (block.type) {
      case 'portraitStyleRule':
        return isPerformanceStateBlock(block.props) ? this.applyPerformanceState(block) : this.applyPlainRule(block)
      case 'dialogue':
        return this.processLine(block, nodes, this.resolveCharacterId(block.props))
      case 'narration':
        return this.processLine(block, nodes, '')
      default:
        this.followCharacters(block, nodes)
        return nodes
    }
  }

  /** Whoever a block beside the lines brings, changes or takes away, whatever the type of the block. */
  private followCharacters(block: ChapterBlock, nodes: readonly OPNode[]): void {
    for (const [id, data, isUpdate] of this.placeCharacters(nodes)) {
      if (isUpdate) this.applyUpdate(id, data)
      else this.applyShow(block, id, data)
    }
    this.applyDepartures(block, nodes)
  }

  afterNestedStructure(): OPNode[] {
    const { carry, rules } = this
    this.resumeStage()
    const hasDiverged = carry.nestedDiverged
    carry.nestedDiverged = false
    if (hasDiverged) {
      this.counted.invalidate()
      // Released games then take everybody to stand at rest.
      this.counted.forgetAll()
    }
    // What an arm switched on must be switched off again, and only an installed rule does that.
    if (rules.isBehindCarry || (hasDiverged && !rules.hasInstalledRule)) {
      this.roster.admitPending()
      rules.installCarried()
    }
    return hasDiverged ? [this.createRuntimeRegistryOp()] : []
  }

  private resumeStage(): void {
    this.lines.invalidate()
    this.standing.invalidate()
  }

  private applyPlainRule({ props }: ChapterBlock): OPNode[] {
    if (!this.rules.installPlainRule(props)) return []
    if (usesMotionSemantics(this.rules.rule)) this.roster.admitPending()
    else this.roster.dropPending()
    return []
  }

  private applyPerformanceState({ props }: ChapterBlock): OPNode[] {
    const patch = performanceStatePatch(props, this.project.ruleProps)
    if (!patch) return []
    this.roster.admitPending()
    this.rules.applyPatch(patch)
    return [this.createRuntimeRegistryOp(), ...(patch.staging === undefined ? [] : this.createStagingMoveOps())]
  }

  /** Tells the engine the state, so that fragments compiled while the game runs continue in it. */
  private createRuntimeRegistryOp(): OPNode {
    const snapshot = snapshotPerformanceCarry(this.carry)
    return new OPExecuteClosure({ closure: (engine) => registerRuntimePerformanceState(engine, snapshot) })
  }

  private createStagingMoveOps(): OPNode[] {
    return this.roster.visibleIds.flatMap((id) => {
      const move = this.placements.takeMove(id)
      if (!move) return []
      this.applyUpdate(id, move)
      return new OPUpdateCharacter(move)
    })
  }

  private processLine(block: ChapterBlock, nodes: OPNode[], speakerId: string): OPNode[] {
    const { hasInstalledRule, rule } = this.rules
    const isLegacyOff = hasInstalledRule && !rule.enabled && !usesMotionSemantics(rule)
    const shown = this.placeCharacters(nodes)
    if (!isLegacyOff) for (const [id, data] of shown) this.applyShow(block, id, data, speakerId)

    const line = nodes.find((node) => node instanceof OPDialogue)
    if (line) this.applyToLine(line.data, speakerId)
    const standingStyles = line && hasInstalledRule ? this.standing.forLine(speakerId, rule) : undefined
    if (line && standingStyles) line.data.standingStyles = standingStyles
    const avatar = line?.data.speakerPortraitTransition
    if (avatar) for (const [, data] of shown) data.speakerPortraitTransition = avatar
    // Before the departures: a character that the line removes at its end still counts for this line.
    const inserted = line ? this.lines.forLine(speakerId) : []
    const count = line ? this.counted.forLine(speakerId).length : 0
    for (const node of inserted.slice(count)) node.isRestated = true
    this.applyDepartures(block, nodes)
    return inserted.length > 0 ? nodes.flatMap((node) => (node === line ? [...inserted, node] : node)) : nodes
  }

  private applyToLine(line: OPDialogue_NodeData, speakerId: string): void {
    if (line.stageCharacterVisibility) this.roster.setVisibility(line.stageCharacterVisibility)
    if (!speakerId) return
    const avatar = this.rules.crossfade('avatarTransition', speakerId)
    if (avatar) line.speakerPortraitTransition = avatar
    if (!line.inlineExpressionChanges && !line.runtimeSkin?.inlineExpressionChanges) return
    const expression = this.rules.crossfade('expressionTransition', speakerId)
    if (expression) line.stageExpressionTransition = expression
    this.placeTaggedExpressions(line, speakerId)
  }

  private placeTaggedExpressions(line: OPDialogue_NodeData, speakerId: string): void {
    const { placements } = this
    const { inlineExpressionChanges: changes = {}, runtimeSkin } = line
    const changesBySkin = runtimeSkin?.inlineExpressionChanges
    const resize = (expressions: Record<string, CharacterExpressionData>) =>
      mapValues(expressions, (expression) => placements.resizeExpression(speakerId, expression))
    line.inlineExpressionChanges = resize(changes)
    if (changesBySkin) line.runtimeSkin = { ...runtimeSkin, inlineExpressionChanges: mapValues(changesBySkin, resize) }

    const last = scanDialogueExpressionTags(line.text).findLast(({ name }) => ownValue(changes, name))?.name ?? ''
    const lasting = ownValue(changes, last)
    const lastingBySkin = mapValues(changesBySkin ?? {}, (expressions) => ownValue(expressions, last))
    if (lasting) placements.noteExpression(speakerId, lasting, lastingBySkin)
  }

  /** Gives every character operation its staged place and its crossfade. Returns their data, with the ids. */
  private placeCharacters(nodes: readonly OPNode[]): [id: string, data: CharacterShowData, isUpdate: boolean][] {
    const placed: [string, CharacterShowData, boolean][] = []
    for (const node of nodes) {
      if (!(node instanceof OPChangeCharacter) || !node.data.id) continue
      const { id } = node.data
      this.placements.apply(id, node.data)
      const crossfade = this.rules.crossfade('expressionTransition', id)
      if (crossfade) node.data.expressionTransition = crossfade
      placed.push([id, node.data, node instanceof OPUpdateCharacter])
    }
    return placed
  }

  /** `speakerId` is given for a line, and empty when nobody on stage speaks it. */
  private applyShow(block: ChapterBlock, id: string, data: CharacterShowData, speakerId?: string): void {
    const { rule, hasInstalledRule } = this.rules
    const { roster } = this
    const isFromLine = speakerId !== undefined
    const isNew = !roster.has(id)
    roster.rememberCameraDepth(id, data)
    const motion = this.cutMotion(block, 'enter') ?? (isNew ? this.ruleMotion(id, 'enter') : undefined)
    if (motion) {
      data.entryMotion = motion
      data.animated = isAnimated(motion)
    }
    if (isFromLine && !hasInstalledRule) {
      roster.addPending(id)
      return
    }

    if (isRealCameraEnabled(rule)) this.bindToRealCamera(id, data, !isFromLine && setsCameraDistance(block))
    else if (rule.enabled && isFromLine && isSpatialFocusEnabled(rule)) bindChangeCharacterToFocusCamera(data)

    const takesStyle = isNew && (usesMotionSemantics(rule) || this.project.characterOverrides.get(id)?.speaking)
    const initialStyle = takesStyle && this.lines.takeInitialStyle(id, speakerId ?? '')
    if (takesStyle) this.counted.takeInitialStyle(id, speakerId ?? '')
    if (initialStyle) data.initialStyle = initialStyle
    roster.show(id)
  }

  /** An update shows nobody: it binds only a character that is known to be on stage. */
  private applyUpdate(id: string, data: CharacterShowData): void {
    this.roster.rememberCameraDepth(id, data)
    if (isRealCameraEnabled(this.rules.rule) && this.roster.has(id)) this.bindToRealCamera(id, data, false)
  }

  private bindToRealCamera(id: string, data: CharacterShowData, hasExplicitDistance: boolean): void {
    data.cameraBound = true
    if (!hasExplicitDistance) data.cameraDistance = data.realCameraDepth ?? 1
    // The camera is configured anew after every choice, with the remembered depths. That must not undo the author's.
    else this.roster.rememberCameraDepth(id, { realCameraDepth: data.cameraDistance })
  }

  private applyDepartures(block: ChapterBlock, nodes: readonly OPNode[]): void {
    for (const node of nodes) {
      if (node instanceof OPSetCharacterVisibility) this.roster.setVisibility(node.data)
      if (!(node instanceof OPDestroyCharacter)) continue
      for (const target of node.data.targets?.length ? node.data.targets : [node.data]) this.applyExit(block, target)
    }
  }

  private applyExit(block: ChapterBlock, target: CharacterDestroyTarget): void {
    const { id = '' } = target
    const motion = this.cutMotion(block, 'exit') ?? this.ruleMotion(id, 'exit')
    if (this.roster.isTemporarilyHidden(id)) {
      target.animated = false
      delete target.exitMotion
    } else if (motion) {
      target.exitMotion = motion
      target.animated = isAnimated(motion)
    }
    for (const memory of [this.roster, this.placements, this.lines, this.counted]) {
      if (id === 'all') memory.forgetAll()
      else memory.forget(id)
    }
  }

  private cutMotion(block: ChapterBlock, phase: PortraitMotionPhase): PortraitMotion | undefined {
    return this.portraitMotionOff && !blockChoosesMotion(block, phase) ? { ...NO_MOTION[phase] } : undefined
  }

  /** Returns undefined for a character with a motion of its own, which it keeps. */
  private ruleMotion(id: string, phase: PortraitMotionPhase): PortraitMotion | undefined {
    const { rule, motionMode } = this.rules
    if (motionMode !== 'block' || !rule.enabled || !usesMotionSemantics(rule)) return undefined
    if (this.project.characterOverrides.get(id)?.hasOwnMotion[phase]) return undefined
    return { ...(phase === 'enter' ? rule.entryMotion : rule.exitMotion) }
  }

  private resolveCharacterId(props: BlockProps = {}): string {
    const target = readCharacterTarget(props)
    return resolveStageId(target, findCharacter(this.context, target))
  }
}

/** What the builders of a line's operations may read of the pass. */
class KnownStage implements SpeakingStage {
  constructor(
    private readonly project: ProjectPerformance,
    private readonly rules: RuleInForce,
    private readonly roster: StageRoster,
  ) {}

  get rule() {
    return this.rules.rule
  }

  get hasInstalledRule() {
    return this.rules.hasInstalledRule
  }

  get staging() {
    return this.rules.staging
  }

  get visibleIds() {
    return this.roster.visibleIds
  }

  ownRuleOf(characterId: string) {
    return this.project.characterOverrides.get(characterId)?.speaking
  }

  cameraDepthOf(characterId: string) {
    return this.roster.cameraDepthOf(characterId)
  }
}

function blockChoosesMotion({ type, props }: ChapterBlock, phase: PortraitMotionPhase): boolean {
  return isPortraitMotionPreset(props?.[type === 'dialogue' ? LINE_MOTION_PROP[phase] : 'motionPreset'])
}

function setsCameraDistance({ props }: ChapterBlock): boolean {
  return readNumeric(props?.cameraDistance) !== undefined
}

/** The rule's `entryMode` leaves the entrance as it is: it only tells the focus request whether to wait for it. */
function bindChangeCharacterToFocusCamera(data: CharacterShowData): void {
  data.cameraBound = true
}
