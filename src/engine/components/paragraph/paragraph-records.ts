/*
 * Answers questions about the page from the shared store, and keeps the page's playback and look
 * for an engine. The playback has a baseline, taken from the dialogue style, and a script override
 * that can be changed or cleared without touching that baseline.
 */
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ParagraphStyleSwitch, ParagraphSystemApi } from '@engine/types/paragraph'
import { applyDialogueBoxVisualUIStyleOverride } from '../dialogue-box/style/binding'
import { paragraphStore } from './paragraph-store'
import {
  clearParagraphPlaybackOverride,
  getParagraphPlaybackBaseline,
  patchParagraphPlaybackOverride,
  setParagraphPlaybackBaseline,
  setParagraphPlaybackOverride,
} from './playback'
import { clearParagraphScriptVisualUIOverride, setParagraphScriptVisualUIOverride } from './visual-ui-overrides'

/** The half of the paragraph system that needs no page on screen: what starting, saving and loading ask of it. */
export function createParagraphRecords(engine: QEVEngine) {
  return {
    getParagraphStatus: paragraphStore.getParagraphStatus,
    isParagraphHidden: paragraphStore.getIsBackdropHidden,
    // Null stands for a closed page, so that it differs from the empty text of a page still typing
    // its first paragraph.
    getCurrentParagraphText: () =>
      paragraphStore.getDestroyed() ? null : paragraphStore.getCurrentDisplayingParagraphString(),
    ensurePlaybackBaseline: () => ensurePlaybackBaseline(engine),
    applyStyleSwitch: (change) => applyStyleSwitch(engine, change),
    clearScriptOverrides() {
      clearParagraphPlaybackOverride(engine)
      clearParagraphScriptVisualUIOverride(engine)
    },
    // The store is one object for the whole module, so a reset by a preview engine would also
    // empty the page of another engine.
    resetStore() {
      if (!engine.isPreviewEngine) paragraphStore.reset()
    },
  } satisfies Partial<ParagraphSystemApi>
}

/**
 * A patch merges into the present playback and leaves the look alone. Any other change replaces
 * both.
 */
function applyStyleSwitch(engine: QEVEngine, change: ParagraphStyleSwitch): void {
  if (change.kind === 'patch') {
    patchParagraphPlaybackOverride(engine, change.playback)
    return
  }
  setParagraphScriptVisualUIOverride(engine, change.document, change.source)
  setParagraphPlaybackOverride(engine, change.playback)
}

/** Captured once, so that paragraphs keep their pace when the script switches the dialogue style. */
async function ensurePlaybackBaseline(engine: QEVEngine): Promise<void> {
  if (getParagraphPlaybackBaseline(engine)) return
  const slotStyle = await engine.getSubSystem(QEVEngineSubSystem.CustomSlotSystem).useDialogueBoxSlotV2()
  // Another call may have set the baseline during the await. The first one stored must stay, so
  // the check is repeated.
  if (getParagraphPlaybackBaseline(engine)) return
  const { text } = applyDialogueBoxVisualUIStyleOverride(engine, slotStyle).behavior
  setParagraphPlaybackBaseline(engine, {
    textSpeed: text.char_interval,
    charFadeIn: text.char_fade_in,
    revealEffect: text.reveal_effect,
    revealParameters: text.reveal_parameters,
  })
}
