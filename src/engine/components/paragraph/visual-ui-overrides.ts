import { Listeners } from '@engine/base/listeners'
import { perEngine } from '@engine/base/per-engine'
import type { VisualUISupplementalProjection } from '@engine/types/dialogue-style'
import type { QEVEngine } from '@engine/types/engine'
import type { ParagraphStyleSource } from '@engine/types/paragraph'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { ParagraphVisualUIProjection } from '@engine/ui/visual-ui/style-projection/paragraph'
import {
  getDialogueParagraphProjection,
  subscribeDialoguePortraitVisualUIOverride,
} from '../dialogue-box/style/binding'
import { fetchSupplementalCode } from '../supplemental/fetch-ahead'
import { type ParagraphVisualUIBinding, paragraphVisualUIBinding } from './visual-ui-binding'

/** A null binding is an override too: it takes the dialogue style's look off the page. */
interface Overrides {
  /** The project's paragraph style. */
  plain?: ParagraphVisualUIBinding | null
  /** Set by the script, and the stronger of the two. */
  script?: ParagraphVisualUIBinding | null
  scriptSource: ParagraphStyleSource | null
  /** Counts how often the script's override was set or cleared. */
  scriptRevision: number
  services: VisualUIRuntimeServices | null
  readonly listeners: Listeners
}

const overridesOf = perEngine<Overrides>(() => ({
  scriptSource: null,
  scriptRevision: 0,
  services: null,
  listeners: new Listeners('[ParagraphStyle] listener error:'),
}))

function change(engine: QEVEngine, changes: Partial<Overrides>): void {
  Object.assign(overridesOf(engine), changes).listeners.notify()
}

function bind(document: VisualUIDocument | null): ParagraphVisualUIBinding | null {
  const binding = paragraphVisualUIBinding(document)
  if (binding?.supplemental) void fetchSupplementalCode(binding.supplemental)
  return binding
}

export function setParagraphVisualUIOverride(
  engine: QEVEngine,
  document: VisualUIDocument | null,
): ParagraphVisualUIProjection | null {
  const plain = bind(document)
  change(engine, { plain })
  return plain?.paragraph ?? null
}

export function clearParagraphVisualUIOverride(engine: QEVEngine): void {
  if (overridesOf(engine).plain !== undefined) change(engine, { plain: undefined })
}

export function setParagraphScriptVisualUIOverride(
  engine: QEVEngine,
  document: VisualUIDocument | null,
  scriptSource: ParagraphStyleSource | null = null,
): ParagraphVisualUIProjection | null {
  const script = bind(document)
  change(engine, { script, scriptSource, scriptRevision: overridesOf(engine).scriptRevision + 1 })
  return script?.paragraph ?? null
}

export function clearParagraphScriptVisualUIOverride(engine: QEVEngine): void {
  const overrides = overridesOf(engine)
  overrides.scriptSource = null
  overrides.scriptRevision++
  if (overrides.script !== undefined) change(engine, { script: undefined })
}

/** @public For an editor that shows the style in force. */
export function getParagraphScriptStyle(engine: QEVEngine): { source: ParagraphStyleSource | null; revision: number } {
  const { scriptSource, scriptRevision } = overridesOf(engine)
  return { source: scriptSource, revision: scriptRevision }
}

/** Absent without any override. */
function effectiveBinding(engine: QEVEngine): ParagraphVisualUIBinding | null | undefined {
  const { script, plain } = overridesOf(engine)
  return script === undefined ? plain : script
}

export function hasParagraphVisualUIOverride(engine: QEVEngine): boolean {
  return effectiveBinding(engine) !== undefined
}

/** Without any override the page looks as the dialogue style's document draws it. */
export function getParagraphVisualUIProjection(engine: QEVEngine): ParagraphVisualUIProjection | null {
  const binding = effectiveBinding(engine)
  return binding === undefined ? getDialogueParagraphProjection(engine) : (binding?.paragraph ?? null)
}

export function getParagraphSupplementalVisualUIProjection(engine: QEVEngine): VisualUISupplementalProjection | null {
  return effectiveBinding(engine)?.supplemental ?? null
}

export function setParagraphSupplementalVisualUIServices(engine: QEVEngine, services: VisualUIRuntimeServices): void {
  change(engine, { services })
}

export function getParagraphSupplementalVisualUIServices(engine: QEVEngine): VisualUIRuntimeServices | null {
  return overridesOf(engine).services
}

/** Also tells of changes to the supplemental projection and its services. */
export function subscribeParagraphVisualUIProjection(engine: QEVEngine, listener: () => void): () => void {
  const remove = overridesOf(engine).listeners.add(listener)
  const leaveDialogueStyle = subscribeDialoguePortraitVisualUIOverride(engine, () => {
    if (!hasParagraphVisualUIOverride(engine)) listener()
  })
  return () => {
    remove()
    leaveDialogueStyle()
  }
}

export const subscribeParagraphSupplementalVisualUI = subscribeParagraphVisualUIProjection
