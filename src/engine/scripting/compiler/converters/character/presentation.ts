/*
 * Collects what a block needs to put its character on stage: the record, the expression, the
 * pictures or models, the placement and the size. The steps run in that order and stop with
 * undefined as soon as there is nobody or nothing to draw. Placement precedes size because its
 * scale feeds the size.
 */
import { createLogger } from '@engine/base/log'
import { differentialCompilationPatch } from '@engine/content/character/block-patch'
import { realCameraDepthForScale, resolveCharacterLayoutSettings } from '@engine/content/character/layout'
import { presentMembers } from '@engine/content/members'
import { differentialPortraitCoverAsset } from '@engine/content/portrait/differential'
import { readText } from '@engine/content/read'
import type { ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import type { CharacterShowData } from '@engine/types/character'
import type { CharacterRecord } from '@engine/types/character-record'
import type { CharacterGlobalSettings } from '@engine/types/project-meta'
import { findCharacter, findExpression, getCharacterGlobalSettings, readCharacterTarget } from './lookup'
import { resolveCharacterSize, resolvePlacement } from './placement'
import { createExpressionSkinCandidates, createRuntimeSkinSelection, resolveBlockSkin } from './skins'
import { hasSomethingToShow, lacksLive2DCore, resolvePortraitSources } from './sources'

const log = createLogger('[blocks-to-ops]')

/**
 * The record and settings are returned beside the data so that the show converter can resolve an
 * inherited motion without a second lookup.
 */
interface CharacterPresentation {
  data: CharacterShowData
  character: CharacterRecord
  globalSettings: CharacterGlobalSettings
}

/** How and where a block shows its character, or undefined when there is nobody or nothing to draw. */
export function resolveCharacterPresentation(
  { props = {} }: ChapterBlock,
  context: ChapterCompileContext | undefined,
): CharacterPresentation | undefined {
  const character = findCharacter(context, readCharacterTarget(props))
  if (!character) return undefined
  const expressionName = readText(props.expression)
  // An unknown name gives undefined here. That does not end the work yet, because a layered
  // character may have sources without an expression.
  const expression = findExpression(character, expressionName)
  const patch = differentialCompilationPatch(character, props)
  const sources = resolvePortraitSources(character, expression, resolveBlockSkin(character, props.skin), patch)
  // Tested before `hasSomethingToShow`, since a cover picture would pass that test and the figure
  // would be shown by its cover. The message says that the expression lacks the Cubism Core for
  // the current runtime and that its portrait is skipped.
  if (sources && lacksLive2DCore(expression, sources)) {
    log.warn(`Live2D 表情“${expression?.name}”缺少当前运行环境的 Cubism Core，已跳过立绘显示。`)
    return undefined
  }
  // Undefined sources mean that building the portrait failed, which `unlessPortraitBroken` has
  // already logged.
  if (!sources || !hasSomethingToShow(sources)) return undefined

  const globalSettings = getCharacterGlobalSettings(context)
  const layout = resolveCharacterLayoutSettings(character, globalSettings)
  const { position, positionScale, anchor } = resolvePlacement(layout, props)
  const selection = createRuntimeSkinSelection(character, props.skin)
  // The order of the spreads matters: `uri` follows `sources`, so the cover of a layered portrait
  // wins even over the first frame of a sequence. `runtimeSkin` stays undefined when the block
  // fixes the skin.
  const data = presentMembers<CharacterShowData>({
    id: character.id,
    ...sources,
    uri: differentialPortraitCoverAsset(sources.differential) || sources.uri,
    expression: expressionName || expression?.name || '',
    position,
    ...resolveCharacterSize(character, expression, layout, positionScale),
    anchor,
    flipX: expression?.portraitFlipX === true,
    realCameraDepth: realCameraDepthForScale(globalSettings, positionScale),
    runtimeSkin: selection && { selection, ...createExpressionSkinCandidates(character, expression, selection, patch) },
  })
  return { data, character, globalSettings }
}
