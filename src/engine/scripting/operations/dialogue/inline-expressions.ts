import { ownValue } from '@engine/base/records'
import { resolveRuntimeDifferentialPortrait } from '@engine/content/portrait/differential-state'
import type { CharacterExpressionData } from '@engine/types/character'
import type { DialogueSpeakerPortrait, OPDialogue_NodeData } from '@engine/types/dialogue'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DifferentialPortraitConfig } from '@engine/types/portrait'
import { scanDialogueExpressionTags } from '@engine/ui/text/inline-tags'
import { logFailure } from '../failures'
import {
  applyStageCharacterVisibility,
  hasPicture,
  hidesSpeaker,
  isSpeakerOnStage,
  restoreStageCharacterVisibility,
} from './line-portraits'
import { EXPRESSION_FAILED, type PortraitChange, PreparedChange } from './prepared-change'

/**
 * Carries out one expression tag when the reveal reaches it. Without `prepared` the box and the stage may change on
 * different frames, which skip mode prefers to waiting for both.
 */
export async function applyInlineExpressionChange(
  engine: QEVEngine,
  line: OPDialogue_NodeData,
  name: string,
  signal: AbortSignal,
  prepared: boolean,
): Promise<void> {
  if (signal.aborted) return
  const change = resolveTag(engine, line, name)
  // Only a portrait known to be drawable may take the place of a speaker who stands on stage.
  const replacesSpeaker = change.portrait && hidesSpeaker(line) && isSpeakerOnStage(engine, line)
  await (prepared || replacesSpeaker ? changeTogether : changeDirectly)(engine, line, change, signal)
}

/** What is in force once every tag of the line has been carried out: at most one expression for each character. */
export function resolveFinalInlineExpressionState(engine: QEVEngine, line: OPDialogue_NodeData): PortraitChange {
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  const expressions = new Map<string, CharacterExpressionData>()
  let portrait: DialogueSpeakerPortrait | null | undefined
  let boxLayers = openingLayers(engine, line)

  for (const { name } of scanDialogueExpressionTags(line.text)) {
    const expression = resolveInlineExpressionChange(line, name)
    if (expression) {
      const { id, differential } = expression
      const before = expressions.get(id)?.differential ?? characters.getDifferentialPortraitState(id) ?? boxLayers
      if (differential) expression.differential = resolveRuntimeDifferentialPortrait(engine, differential, before)
      expressions.set(id, expression)
    }
    const next = resolveInlineSpeakerPortrait(line, name)
    if (next === undefined) continue
    portrait = next?.differential
      ? (withLayersOf(expression, next) ??
        withLayers(next, resolveRuntimeDifferentialPortrait(engine, next.differential, boxLayers)))
      : next
    boxLayers = portrait?.differential
  }
  return { portrait, expressions: [...expressions.values()] }
}

/** One after another, and each whether or not the one before could be loaded. */
export async function changeExpressions(
  engine: QEVEngine,
  expressions: readonly CharacterExpressionData[],
  signal: AbortSignal,
): Promise<void> {
  const characters = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem)
  for (const expression of expressions) {
    if (signal.aborted) return
    await logFailure(EXPRESSION_FAILED, () => characters.changeCharacterExpression(expression, signal, true))
  }
}

async function changeDirectly(
  engine: QEVEngine,
  line: OPDialogue_NodeData,
  { expressions, portrait }: PortraitChange,
  signal: AbortSignal,
): Promise<void> {
  await changeExpressions(engine, expressions, signal)
  if (signal.aborted || portrait === undefined) return
  engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).controller.setSpeakerPortrait(portrait)
  if (portrait === null) restoreStageCharacterVisibility(engine, line)
}

async function changeTogether(
  engine: QEVEngine,
  line: OPDialogue_NodeData,
  change: PortraitChange,
  signal: AbortSignal,
): Promise<void> {
  const prepared = new PreparedChange(engine, change, signal)
  try {
    await prepared.ready
    if (signal.aborted) return
    const portraitShown = prepared.commit()
    if (change.portrait === undefined || !hidesSpeaker(line)) return
    if (portraitShown) applyStageCharacterVisibility(engine, line)
    else restoreStageCharacterVisibility(engine, line)
  } finally {
    prepared.discard()
  }
}

function resolveTag(engine: QEVEngine, line: OPDialogue_NodeData, name: string): PortraitChange {
  const expression = resolveInlineExpressionChange(line, name)
  const portrait = resolveInlineSpeakerPortrait(line, name)
  if (!expression) return { portrait, expressions: [] }

  if (line.stageExpressionTransition) expression.expressionTransition = line.stageExpressionTransition
  if (expression.differential) {
    const current = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).getDifferentialPortraitState(expression.id)
    expression.differential = resolveRuntimeDifferentialPortrait(engine, expression.differential, current)
  }
  return { portrait: portrait && (withLayersOf(expression, portrait) ?? portrait), expressions: [expression] }
}

/** A copy, which the caller may complete. */
function resolveInlineExpressionChange(line: OPDialogue_NodeData, name: string): CharacterExpressionData | undefined {
  const entry = ownValue(line.inlineExpressionChanges, name)
  const id = entry?.id.trim()
  // On stage, a model needs no cover picture.
  if (!entry || !id || !hasPicture(entry)) return undefined
  return { ...entry, id, uri: entry.uri?.trim() ?? '', expression: entry.expression?.trim() || name }
}

/** Absent when the tag leaves the box alone, null when it empties it. */
function resolveInlineSpeakerPortrait(
  line: OPDialogue_NodeData,
  name: string,
): DialogueSpeakerPortrait | null | undefined {
  const entry = line.preserveSpeakerPortrait ? undefined : ownValue(line.inlineSpeakerPortraits, name)
  if (entry === undefined) return undefined
  if (entry === null || !hasPicture(entry)) return null
  const portrait = { ...entry, uri: entry.uri.trim(), expression: entry.expression.trim() || name }
  return entry.crop ? { ...portrait, crop: { ...entry.crop } } : portrait
}

/** The layers that the box shows as the line begins. */
function openingLayers(engine: QEVEngine, line: OPDialogue_NodeData): DifferentialPortraitConfig | undefined {
  const layers = line.speakerPortrait?.differential
  if (line.preserveSpeakerPortrait || !layers) return undefined
  return resolveRuntimeDifferentialPortrait(engine, layers, previousPortrait(engine)?.differential)
}

function previousPortrait(engine: QEVEngine): DialogueSpeakerPortrait | null {
  const { controller } = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const deferred = controller.getDeferredSpeakerPortrait()
  if (deferred !== undefined) return deferred
  // During a seek the box still holds the portrait of the place that is being left.
  const seeking = engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).isSeekCharacterTransactionActive()
  return seeking ? null : controller.getSpeakerPortrait()
}

/** Box and stage draw the same layered portrait with the same layers. Absent when they show different ones. */
function withLayersOf(
  expression: CharacterExpressionData | undefined,
  portrait: DialogueSpeakerPortrait,
): DialogueSpeakerPortrait | undefined {
  const layers = expression?.differential
  return layers && layers.id === portrait.differential?.id ? withLayers(portrait, layers) : undefined
}

function withLayers(
  portrait: DialogueSpeakerPortrait,
  differential: DifferentialPortraitConfig | undefined,
): DialogueSpeakerPortrait {
  return { ...portrait, differential, differentialStateResolved: true }
}
