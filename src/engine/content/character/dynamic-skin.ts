/*
 * Chooses the spine or live2d model that an expression shows under a given skin and rebuilds the
 * expression around it. One lookup tries the expression's own override for the skin, then the
 * character's shared binding, and both exported skin functions go through it, so the reported
 * source and the resolved model agree. A found binding supplies the resource and the lists of
 * available names, while animation and motion names chosen by the expression survive only where
 * those lists hold them. The input records are not changed.
 */
import { ownValue } from '@engine/base/records'
import type {
  CharacterExpression,
  CharacterRecord,
  DynamicVisualBinding,
  Live2DPresentation,
  Live2DVisualBinding,
  SpinePresentation,
  SpineVisualBinding,
} from '@engine/types/character-record'
import { presentMembers } from '../members'
import { optionalText } from '../optional-fields'
import { readList, readText, readTrimmed } from '../read'

type DynamicSkinBindingSource = 'override' | 'character' | 'expression'

/** The key under which a character's skins list the model that this expression shows. */
function dynamicVisualSourceId({ presentation }: CharacterExpression): string | undefined {
  if (presentation?.type !== 'spine' && presentation?.type !== 'live2d') return undefined
  return optionalText(presentation.dynamicAssetId)
}

/**
 * A binding counts only when its type equals that of the expression's presentation. An override of
 * the other type does not end the search: a spine expression with a live2d override under 'red'
 * still gets the shared spine binding for 'red'. The source 'expression' comes without a binding,
 * which callers read as "keep what the expression has".
 */
function findBinding(
  character: CharacterRecord | undefined,
  expression: CharacterExpression | undefined,
  skin: string | undefined,
): { source: DynamicSkinBindingSource; binding?: DynamicVisualBinding } {
  const type = expression?.presentation?.type
  // Images and sequences have no model to swap, and an empty skin counts as no skin.
  if (!skin || !expression || (type !== 'spine' && type !== 'live2d')) return { source: 'expression' }

  const override = ownValue(expression.dynamicSkinOverrides, skin)
  if (override?.type === type) return { source: 'override', binding: override }

  // The shared table is keyed by skin and then by the asset id of the model that the expression
  // already names, so expressions with the same dynamicAssetId share one binding. Without that id
  // there is no second key and the expression stays as it is.
  const sourceId = dynamicVisualSourceId(expression)
  const bindings = ownValue(character?.portraitSkinConfig?.dynamicVisualBindings, skin)
  const shared = sourceId ? ownValue(bindings, sourceId) : undefined
  return shared?.type === type ? { source: 'character', binding: shared } : { source: 'expression' }
}

/** @public For an editor that shows where the model of a skin is set. */
export function dynamicSkinBindingSource(
  character: CharacterRecord | undefined,
  expression: CharacterExpression | undefined,
  skin: string | undefined,
): DynamicSkinBindingSource {
  return findBinding(character, expression, skin).source
}

function dynamicVisualBindingForSkin(
  character: CharacterRecord | undefined,
  expression: CharacterExpression | undefined,
  skin: string | undefined,
): DynamicVisualBinding | undefined {
  return findBinding(character, expression, skin).binding
}

/** The expression with the skin's model and cover; the very same record when the skin has no model for it. */
export function resolveDynamicExpressionForSkin<Expression extends CharacterExpression | undefined>(
  character: CharacterRecord | undefined,
  expression: Expression,
  skin: string | undefined,
): Expression {
  const binding = dynamicVisualBindingForSkin(character, expression, skin)
  if (!expression || !binding) return expression
  const own = expression.presentation
  // A binding without a cover path keeps the expression's own image as the cover.
  const assetPath = readText(binding.coverAssetPath) || expression.assetPath
  // findBinding has already matched the two types; testing both again narrows the unions, so that
  // each resolver gets a presentation and a binding of its own kind.
  if (own?.type === 'spine' && binding.type === 'spine') {
    return { ...expression, assetPath, presentation: resolveSpinePresentation(own, binding) }
  }
  if (own?.type === 'live2d' && binding.type === 'live2d') {
    return { ...expression, assetPath, presentation: resolveLive2DPresentation(own, binding) }
  }
  return expression
}

/** Moves an expression onto another skeleton, keeping of its choices those that the skeleton offers. */
export function resolveSpinePresentation(own: SpinePresentation, binding: SpineVisualBinding): SpinePresentation {
  const animations = readNames(binding.availableAnimationNames)
  const skins = readNames(binding.availableSkinNames)
  // The binding's animation outranks the expression's. If the skeleton offers 'walk' and 'idle'
  // and the binding wants 'run', an own 'idle' is kept, while an own 'jump' gives way to 'walk',
  // the first on offer.
  const wanted = readTrimmed(binding.animationName) || own.animationName
  // Anything but a list is dropped here, because the filter below would throw on it.
  const tracks = Array.isArray(own.additionalTracks) ? own.additionalTracks : undefined
  // Lists are cloned so that the result shares none with the binding or the old presentation. The
  // skin name comes from the binding alone, and additional tracks whose animation the new skeleton
  // lacks are removed.
  return presentMembers<SpinePresentation>({
    type: 'spine',
    dynamicAssetId: binding.dynamicAssetId,
    runtimeVersion: binding.runtimeVersion,
    skeletonAssetPath: binding.skeletonAssetPath,
    atlasAssetPath: binding.atlasAssetPath,
    textureAssetPaths: structuredClone(binding.textureAssetPaths),
    // The empty name is the setup pose, which every skeleton has.
    animationName: firstListed([...animations, ''], wanted, own.animationName) ?? animations[0] ?? '',
    skinName: firstListed(skins, binding.skinName) || undefined,
    loop: own.loop,
    defaultMixDuration: binding.defaultMixDuration ?? own.defaultMixDuration,
    additionalTracks: structuredClone(tracks?.filter((track) => firstListed(animations, track?.animationName))),
    lipSync: lipSyncIfOff(own),
    availableAnimationNames: animations,
    availableSkinNames: skins,
  })
}

/** Moves an expression onto another model, keeping of its choices those that the model offers. */
export function resolveLive2DPresentation(own: Live2DPresentation, binding: Live2DVisualBinding): Live2DPresentation {
  const motions = readNames(binding.availableMotionNames)
  const expressions = readNames(binding.availableExpressionNames)
  const boundExpression = readTrimmed(binding.expressionName) || undefined
  // Controls in the binding replace the expression's as a whole. Otherwise the expression's own
  // stay, but an expression named by the binding becomes their only one: own names 'smile' and
  // 'sad' with a bound 'angry' become just 'angry', which the filter below removes again if the
  // model does not list it.
  const controls =
    binding.controls ??
    (own.controls && boundExpression ? { ...own.controls, expressionNames: [boundExpression] } : own.controls)
  // The motion falls back to the first one offered, but the expression name has no such fallback
  // and stays undefined when neither candidate is listed.
  return presentMembers<Live2DPresentation>({
    type: 'live2d',
    dynamicAssetId: binding.dynamicAssetId,
    coreAssetPath: own.coreAssetPath,
    coreRuntimeVersion: binding.coreRuntimeVersion,
    coreRuntimeSha256: binding.coreRuntimeSha256,
    modelAssetPath: binding.modelAssetPath,
    fileAssetPaths: structuredClone(binding.fileAssetPaths),
    motionName: firstListed(motions, readTrimmed(binding.motionName) || undefined, own.motionName) ?? motions[0],
    expressionName: firstListed(expressions, boundExpression, own.expressionName),
    controls: controls && {
      ...structuredClone(controls),
      expressionNames: readNames(controls.expressionNames).filter((name) => expressions.includes(name)),
    },
    loop: own.loop,
    lipSync: lipSyncIfOff(own),
    availableMotionNames: motions,
    availableExpressionNames: expressions,
  })
}

function readNames(value: unknown): string[] {
  return readList(value).filter((name) => typeof name === 'string')
}

/**
 * The order of the candidates is their precedence. Undefined ones are passed over, while an empty
 * name is an ordinary candidate that matches only if the list holds it.
 */
function firstListed(offered: readonly string[], ...candidates: (string | undefined)[]): string | undefined {
  return candidates.find((name) => name !== undefined && offered.includes(name))
}

/** A mouth's slot and parameter names belong to the old model; only the wish for a still mouth outlives it. */
function lipSyncIfOff({ lipSync }: SpinePresentation | Live2DPresentation): { enabled: false } | undefined {
  return lipSync?.enabled === false ? { enabled: false } : undefined
}
