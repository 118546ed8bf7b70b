import { differentialCompilationPatch } from '@engine/content/character/block-patch'
import { presentMembers, unlessEmpty } from '@engine/content/members'
import type { ChapterCompileContext } from '@engine/types/chapter'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import { scanDialogueExpressionTags } from '@engine/ui/text/inline-tags'
import { findExpression } from '../character/lookup'
import { mapSkins } from '../character/skins'
import type { Speaker } from './speaker'

/** A line's text and the expression that its speaker begins it with. */
export interface SpokenText {
  text: string
  expression: string
}

/**
 * A speaker who enters on a line that begins with an expression tag would show one face for an instant and then
 * switch. With plain pictures it is safe to enter with the tagged face instead.
 */
export function foldLeadingExpressionTag(
  speaker: Speaker,
  spoken: SpokenText,
  context: ChapterCompileContext | undefined,
): SpokenText {
  const [tag, ...laterTags] = scanDialogueExpressionTags(spoken.text)
  if (tag?.start !== 0 || laterTags.length > 0 || speaker.skinSelection) return spoken
  const text = spoken.text.slice(tag.end)
  const before = plainImageOf(speaker, spoken.expression)
  const after = plainImageOf(speaker, tag.name)
  const portrait = speaker.portrait(tag.name)
  if (!text.trim() || !before || !after || portrait?.spine || portrait?.live2d) return spoken

  const images = new Set([before, after, portrait?.uri ?? ''].filter((uri) => uri.trim()))
  const canFold = images.size >= 2 && [...images].every((uri) => isAssetAvailable(context, uri))
  return canFold ? { text, expression: tag.name } : spoken
}

function plainImageOf(speaker: Speaker, expressionName: string): string | undefined {
  const expression = findExpression(speaker.character, expressionName)
  if (!expression || expression.presentation) return undefined
  const uri = speaker.figure(expressionName)?.uri
  return uri?.trim() ? uri : undefined
}

function isAssetAvailable(context: ChapterCompileContext | undefined, path: string): boolean {
  try {
    return context?.dataSource?.isAssetAvailable?.(path) === true
  } catch {
    return false
  }
}

/**
 * The portraits of a shown speaker's line: at its start and after each expression tag, for every skin it may wear.
 * `figureScale` is absent when no figure stands on stage for the tags to change.
 */
export function resolveLinePortraits(
  speaker: Speaker,
  { text, expression }: SpokenText,
  figureScale: number | undefined,
): Pick<OPDialogue_NodeData, 'speakerPortrait' | 'inlineExpressionChanges' | 'inlineSpeakerPortraits' | 'runtimeSkin'> {
  const tagNames = [...new Set(scanDialogueExpressionTags(text).map(({ name }) => name))]
  const figureTags = figureScale === undefined ? [] : tagNames
  const portraitTags = speaker.hasDialoguePortrait ? tagNames.filter((name) => speaker.hasExpression(name)) : []
  // A tag changes the face alone: the block's pose and parts were set when the line began.
  const patch = differentialCompilationPatch(speaker.character, {}, true)
  const figuresFor = (skin: string) => byTag(figureTags, (name) => speaker.figure(name, figureScale, skin, patch))
  const portraitsFor = (skin: string) => byTag(portraitTags, (name) => speaker.portrait(name, skin, patch) ?? null)

  const selection = speaker.skinSelection
  const perSkin =
    selection &&
    unlessEmpty(
      presentMembers({
        inlineExpressionChanges: figureTags.length > 0 ? mapSkins(selection, figuresFor) : undefined,
        inlineSpeakerPortraits: portraitTags.length > 0 ? mapSkins(selection, portraitsFor) : undefined,
        speakerPortraits: speaker.hasDialoguePortrait ? speaker.portraitsBySkin(expression) : undefined,
      }),
    )
  return {
    speakerPortrait: speaker.portrait(expression),
    inlineExpressionChanges: unlessEmpty(figuresFor(speaker.skin)),
    inlineSpeakerPortraits: unlessEmpty(portraitsFor(speaker.skin)),
    runtimeSkin: perSkin && { selection, ...perSkin },
  }
}

/** The expression that the tags leave the speaker with, or undefined when none names one of the character's. */
export function lastTaggedExpression(speaker: Speaker, text: string): string | undefined {
  return scanDialogueExpressionTags(text).findLast(({ name }) => speaker.hasExpression(name))?.name
}

function byTag<Value>(names: readonly string[], resolve: (name: string) => Value | undefined): Record<string, Value> {
  return Object.fromEntries(
    names.flatMap((name) => {
      const value = resolve(name)
      return value === undefined ? [] : [[name, value]]
    }),
  )
}
