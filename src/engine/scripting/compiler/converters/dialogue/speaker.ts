/*
 * Gathers what the character data says about the speaker of one dialogue block. The constructor
 * resolves everything that holds for the whole block: the record, stage id, presence, layout, skin
 * and patch. The methods then take an expression name on each call, because the expression can
 * change from line to line, and combine it with those fixed values into a stage figure or a
 * dialogue box portrait. Nothing is changed after construction, so calls may come in any order.
 */
import { differentialCompilationPatch } from '@engine/content/character/block-patch'
import { isCharacterDialoguePortraitEnabled } from '@engine/content/character/dialogue-portrait'
import { resolveCharacterLayoutSettings } from '@engine/content/character/layout'
import { presentMembers } from '@engine/content/members'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterExpressionData, RuntimeSkinSelection } from '@engine/types/character'
import type { CharacterRecord } from '@engine/types/character-record'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { CharacterLayoutSettings } from '@engine/types/performance'
import type { DifferentialCompilationPatch } from '@engine/types/portrait'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import {
  findCharacter,
  findExpression,
  getCharacterGlobalSettings,
  readCharacterTarget,
  resolveStageId,
} from '../character/lookup'
import { resolveCharacterSize } from '../character/placement'
import { createRuntimeSkinSelection, mapSkins, resolveBlockSkin } from '../character/skins'
import { hasSomethingToShow, lacksLive2DCore, resolvePortraitSources } from '../character/sources'
import { resolvePreloadableSpeakerPortrait } from '../character/speaker-portrait'
import { readFlag } from '../read-props'

/** Who speaks a dialogue block, and how they look. Without a character record there is only a name. */
export class Speaker {
  readonly character: CharacterRecord | undefined
  /** Empty when the block names nobody. */
  readonly stageId: string
  /** "portrait" shows the speaker in the dialogue box alone and hides the figure on stage. */
  readonly presence: 'stage' | 'portrait' | 'unseen'
  /**
   * Whether the character's portrait is enabled at all; without it, a request to show the portrait
   * alone falls back to the stage.
   */
  readonly hasDialoguePortrait: boolean
  readonly globalSettings: CharacterGlobalSettings
  readonly layout: CharacterLayoutSettings | undefined
  /**
   * Default skin for figure and portrait; portraitsBySkin passes its own skins instead.
   */
  readonly skin: string
  /**
   * Undefined when the character offers no selection to make at run time; portraitsBySkin then
   * yields undefined too.
   */
  readonly skinSelection: RuntimeSkinSelection | undefined
  readonly patch: DifferentialCompilationPatch | undefined

  constructor(
    props: BlockProps,
    private readonly context: ChapterCompileContext | undefined,
  ) {
    // The target is read once and used twice: to find the record, and to derive the stage id,
    // which can be resolved even if no record was found.
    const target = readCharacterTarget(props)
    const character = findCharacter(context, target)
    this.character = character
    this.stageId = resolveStageId(target, character)
    this.hasDialoguePortrait = isCharacterDialoguePortraitEnabled(character)
    const shownAs = this.hasDialoguePortrait && readFlag(props.dialoguePortraitOnly) ? 'portrait' : 'stage'
    // Both a stage id and showCharacter are needed to be seen. For example, with showCharacter on,
    // dialoguePortraitOnly on and portraits enabled the result is 'portrait'; with portraits
    // disabled it is 'stage'; with showCharacter off it is 'unseen' whatever the rest says.
    this.presence = this.stageId && readFlag(props.showCharacter) ? shownAs : 'unseen'
    this.globalSettings = getCharacterGlobalSettings(context)
    this.layout = resolveCharacterLayoutSettings(character, this.globalSettings)
    this.skin = resolveBlockSkin(character, props.skin)
    this.skinSelection = createRuntimeSkinSelection(character, props.skin)
    this.patch = differentialCompilationPatch(character, props)
  }

  hasExpression(name: string): boolean {
    return findExpression(this.character, name) !== undefined
  }

  /** The figure on stage, or undefined when there is nothing to draw. */
  figure(expressionName: string, scale = 1, skin = this.skin, patch = this.patch): CharacterExpressionData | undefined {
    // The defaults for skin and patch also apply when undefined is passed, so a caller cannot ask
    // for a figure without the block's patch that way.
    const { character } = this
    const expression = findExpression(character, expressionName)
    const sources = character && resolvePortraitSources(character, expression, skin, patch)
    // Three separate reasons to draw nothing: no record or sources, sources that hold nothing to
    // show, or a Live2D figure whose core is lacking. Callers must be ready for undefined.
    if (!sources || !hasSomethingToShow(sources) || lacksLive2DCore(expression, sources)) return undefined
    // The name of the expression found goes before the requested one, which remains only when the
    // lookup found none.
    return presentMembers({
      id: this.stageId,
      ...sources,
      expression: expression?.name ?? expressionName,
      ...resolveCharacterSize(character, expression, this.layout, scale),
      flipX: expression?.portraitFlipX === true,
    })
  }

  /** The portrait in the dialogue box. */
  portrait(expressionName: string, skin = this.skin, patch = this.patch): DialogueSpeakerPortrait | undefined {
    const expression = findExpression(this.character, expressionName)
    return resolvePreloadableSpeakerPortrait(this.character, expression, skin, this.context, patch)
  }

  /**
   * A skin without a portrait is entered as null, which keeps it apart from a skin that is not in
   * the record.
   */
  portraitsBySkin(expressionName: string): Record<string, DialogueSpeakerPortrait | null> | undefined {
    return this.skinSelection && mapSkins(this.skinSelection, (skin) => this.portrait(expressionName, skin) ?? null)
  }
}
