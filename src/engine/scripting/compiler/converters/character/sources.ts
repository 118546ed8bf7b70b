import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { resolveDynamicExpressionForSkin } from '@engine/content/character/dynamic-skin'
import { resolveExpressionPortraitSequence } from '@engine/content/character/expression-sequence'
import { resolveExpressionAssetForSkin } from '@engine/content/character/skin'
import { presentMembers } from '@engine/content/members'
import { differentialPortraitCoverAsset } from '@engine/content/portrait/differential'
import {
  resolveExpressionLive2DPortrait,
  resolveExpressionSpinePortrait,
} from '@engine/content/portrait/expression-models'
import { resolveExpressionDifferentialPortrait } from '@engine/content/portrait/expression-portrait'
import type { CharacterExpression, CharacterRecord } from '@engine/types/character-record'
import type { DifferentialCompilationPatch, PortraitSources } from '@engine/types/portrait'

const log = createLogger('[blocks-to-ops]')

/** A broken portrait is met again at each of the character's lines. */
const reportedFailures = new WeakMap<CharacterRecord, string>()

/** A portrait that cannot be built is left out, so that the story keeps its words and the game still starts. */
export function unlessPortraitBroken<Portrait>(
  character: CharacterRecord,
  resolve: () => Portrait | undefined,
): Portrait | undefined {
  try {
    return resolve()
  } catch (error) {
    const message = errorMessage(error)
    if (reportedFailures.get(character) !== message) log.error(message, { characterId: character.id })
    reportedFailures.set(character, message)
    return undefined
  }
}

/** Everything that an expression is drawn from under a skin. Returns undefined when its portrait is broken. */
export function resolvePortraitSources(
  character: CharacterRecord,
  authored: CharacterExpression | undefined,
  skin: string,
  patch: DifferentialCompilationPatch | undefined,
): PortraitSources | undefined {
  return unlessPortraitBroken(character, () => {
    const expression = resolveDynamicExpressionForSkin(character, authored, skin)
    const sequence = resolveExpressionPortraitSequence(character, expression, skin)
    const differential = resolveExpressionDifferentialPortrait(character, expression, skin, patch)
    return presentMembers({
      uri:
        sequence?.frames[0] ||
        differentialPortraitCoverAsset(differential) ||
        resolveExpressionAssetForSkin(expression, skin),
      sequence,
      differential,
      spine: resolveExpressionSpinePortrait(expression),
      live2d: resolveExpressionLive2DPortrait(expression),
    })
  })
}

/** Such an expression is not shown at all, not even by its cover. */
export function lacksLive2DCore(expression: CharacterExpression | undefined, sources: PortraitSources): boolean {
  return expression?.presentation?.type === 'live2d' && !sources.live2d
}

export function hasSomethingToShow({ uri, spine, live2d, differential }: PortraitSources): boolean {
  return Boolean(uri || spine || live2d || differential)
}
