/*
 * Turns the lines of a dialogue block into the operations that show, change, hide or remove the
 * speaker's figure. The methods follow the life of a group: enter for its first line, change for
 * later ones, noteSpoken once a line's tags are known, and leave at the end. They share the open
 * group in the holder, which remembers placement, expression and whether a portrait has spoken
 * alone. Because the holder is passed in from outside, a group can outlive one instance, so the
 * getter checks that it belongs to this speaker.
 */
import { resolveInheritedPortraitMotion } from '@engine/content/character/inherited-motion'
import { realCameraDepthForScale } from '@engine/content/character/layout'
import { presentMembers } from '@engine/content/members'
import { resolvePortraitMotionFromBlock } from '@engine/content/portrait/motion'
import type { BlockProps, DialogueGroupHolder, DialogueGroupState } from '@engine/types/chapter'
import type { CharacterShowData } from '@engine/types/character'
import type { OPNode } from '@engine/types/operation'
import type { PortraitMotionPhase } from '@engine/types/portrait-motion'
import { OPChangeCharacter } from '../../../operations/character/change-character'
import { OPSetCharacterVisibility } from '../../../operations/character/character-presentation'
import { OPDestroyCharacter } from '../../../operations/character/destroy-character'
import { createCharacterExit, isAnimated } from '../character/character'
import { findExpression } from '../character/lookup'
import { type Placement, resolvePlacement } from '../character/placement'
import { createExpressionSkinCandidates } from '../character/skins'
import { readDefaultOnFlag } from '../read-props'
import type { SpokenText } from './inline-expressions'
import type { Speaker } from './speaker'

/** Brings one line's speaker on, along and off the stage, and keeps the dialogue group in step. */
export class SpeakerStaging {
  constructor(
    private readonly speaker: Speaker,
    private readonly props: BlockProps,
    private readonly holder: DialogueGroupHolder,
  ) {}

  /** The open group, when it is this speaker's. */
  get group(): DialogueGroupState | undefined {
    // A group opened by another speaker reads as none, so change and noteSpoken leave it alone and
    // leave does not close it.
    const { current } = this.holder
    return current?.engineId === this.speaker.stageId ? current : undefined
  }

  /** For the first line of a group. */
  enter(spoken: SpokenText): OPNode | undefined {
    const { speaker, holder } = this
    if (speaker.presence === 'unseen') return undefined
    const placement = resolvePlacement(speaker.layout, this.props)
    // Starts from the placement and expression of the first line; change later compares against
    // these values.
    const group = { engineId: speaker.stageId, ...placement, expressionName: spoken.expression }
    if (speaker.presence === 'portrait') {
      // The group is opened without an operation, since the portrait travels with the spoken line
      // and no figure is put on stage.
      holder.current = { ...group, portraitOnlyDialogueEmitted: false }
      return undefined
    }
    const entryMotion = this.motion('enter')
    const entry = this.show(spoken, placement, { animated: isAnimated(entryMotion), entryMotion })
    // When there was nothing to draw, the holder stays as it was, so no group claims a figure that
    // was never shown.
    if (entry) holder.current = group
    return entry
  }

  /** For the later lines, which touch the figure only when they change something. */
  change(spoken: SpokenText): OPNode | undefined {
    const { speaker, props, group } = this
    if (!group || speaker.presence === 'unseen') return undefined
    if (speaker.presence === 'portrait') {
      // Just the memory is updated here, so that the next line starts from this expression.
      group.expressionName = spoken.expression
      return undefined
    }
    // The group's placement is handed in as the base for this line's.
    const placement = resolvePlacement(speaker.layout, props, group)
    const hasMoved = placement.position !== group.position || placement.positionScale !== group.positionScale
    // A patch counts as a change when it names a pose or selects at least one part; an empty
    // selection does not.
    const changesParts = speaker.patch?.poseId || Object.keys(speaker.patch?.selections ?? {}).length > 0
    // An expression written in the block forces an update even if it equals the current one.
    // Without it, a line that neither moves the figure nor swaps parts leaves the stage untouched.
    if (!props.expression && !hasMoved && !changesParts) return undefined

    const change = this.show(spoken, placement, { animated: false })
    // Assigning into the existing object keeps the holder pointing at the same group and preserves
    // its other fields. If nothing was drawn, the old values stay, matching what is still on
    // stage.
    if (change) Object.assign(group, placement, { expressionName: spoken.expression })
    return change
  }

  /** The next line goes on with the expression that this one's tags ended on. */
  noteSpoken(taggedExpression: string | undefined): void {
    const { speaker, group } = this
    if (!group || speaker.presence === 'unseen') return
    if (taggedExpression) group.expressionName = taggedExpression
    // leave reads this mark, so a figure hidden during an earlier line is dealt with even when the
    // last line has no text of its own.
    if (speaker.presence === 'portrait') group.portraitOnlyDialogueEmitted = true
  }

  /** For the last line. A figure that was hidden while its portrait spoke comes back, or goes without being seen. */
  leave({ text }: SpokenText): OPNode | undefined {
    const { stageId: id, presence } = this.speaker
    const hidesFigure = presence === 'portrait' && text !== ''
    // Must be worked out before the group is cleared below, because the getter reads the holder
    // and would find nothing afterwards.
    const isHidden = hidesFigure || this.group?.portraitOnlyDialogueEmitted === true
    if (this.group) this.holder.current = undefined

    // A kept character needs an operation just when it was hidden. For a portrait speaker with the
    // text 'Hi' that is visible: true; with no text and no earlier portrait line, nothing is
    // returned.
    if (readDefaultOnFlag(this.props.keepCharacter)) {
      return isHidden ? new OPSetCharacterVisibility({ id, visible: true }) : undefined
    }
    if (presence === 'unseen') return undefined
    // A hidden figure is removed without animation, since an exit motion would have nothing
    // visible to move.
    return new OPDestroyCharacter(isHidden ? { id, animated: false } : createCharacterExit(id, this.motion('exit')))
  }

  /**
   * The block's own motion is resolved against the one inherited from the character or the global
   * settings; the prefix picks which props describe it.
   */
  private motion(phase: PortraitMotionPhase) {
    const inherited = resolveInheritedPortraitMotion(this.speaker.globalSettings, this.speaker.character, phase)
    return resolvePortraitMotionFromBlock(
      this.props,
      phase,
      inherited,
      phase === 'enter' ? 'entryMotion' : 'exitMotion',
    )
  }

  /**
   * Common to enter and change. The speaker's portraits are attached just when the line has text,
   * so that figure and dialogue box can switch together.
   */
  private show(
    { text, expression }: SpokenText,
    { position, positionScale, anchor }: Placement,
    motion: Pick<CharacterShowData, 'animated' | 'entryMotion'>,
  ): OPChangeCharacter | undefined {
    const { speaker, props } = this
    const { character, skinSelection: selection } = speaker
    const figure = speaker.figure(expression, positionScale)
    if (!character || !figure) return undefined
    const runtimeSkin =
      selection &&
      presentMembers({
        selection,
        ...createExpressionSkinCandidates(character, findExpression(character, expression), selection, speaker.patch),
        synchronizedSpeakerPortraits: text ? speaker.portraitsBySkin(expression) : undefined,
      })
    // In synchronizedSpeakerPortrait, null and undefined differ: null means that the line speaks
    // but has no portrait, undefined that there is no text to synchronize with.
    return new OPChangeCharacter(
      presentMembers<CharacterShowData>({
        ...figure,
        ...motion,
        position,
        placementOrigin: props.distance || props.position ? 'carried' : 'default',
        anchor,
        realCameraDepth: realCameraDepthForScale(speaker.globalSettings, positionScale),
        runtimeSkin,
        synchronizedSpeakerPortrait: text ? (speaker.portrait(expression) ?? null) : undefined,
      }),
    )
  }
}
