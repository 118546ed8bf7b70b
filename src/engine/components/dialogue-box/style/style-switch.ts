/*
 * Changes the dialogue style of a running engine, with a separate step that loads the new pictures
 * ahead. A patch only alters the runtime override, while a replacement sets the active visual
 * style and the override and brings its own content. In both cases the box is injected last, once
 * the override is in place.
 */
import { deepMerge } from '@engine/base/records'
import type { DialogueStyleIdentity, DialogueStyleSwitch } from '@engine/types/dialogue-style'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { DialogueStyleContent } from '@engine/types/project-meta'
import type { DialogueBoxV2Config } from '@engine/types/slot-styles'
import { preloadVisualUIImages } from '@engine/ui/assets/images'
import { resolveSafeAssetUrl } from '@engine/ui/text/paint/css-values'
import { DEFAULT_DIALOGUE_BOX_CONFIG } from '../../slots/styles/default-configs'
import { dialogueV1ToV2 } from '../../slots/styles/dialogue-style'
import {
  getCharacterStyleRevision,
  patchDialogueBoxRuntimeOverride,
  projectDialogueStyle,
  setActiveDialogueBoxVisualUIStyle,
  setDialogueBoxRuntimeOverride,
} from './binding'
import { injectDialogueBoxToEngine } from './injection'

/**
 * A picture that fails to load does not reject the promise, so a caller can await this and switch
 * regardless. A patch returns at once, since only a replacement has its content read here.
 */
export async function preloadDialogueStyleSwitch(engine: QEVEngine, change: DialogueStyleSwitch): Promise<void> {
  if (change.kind === 'patch') return
  const assets = engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem)
  const { appearance } = styleOf(engine, change.identity, change.content)
  const urls = [appearance.box, appearance.name_card]
    .map(({ background }) => resolveSafeAssetUrl(background.image?.asset_id, (uri) => assets.getURL(uri)))
    .filter((url) => url !== undefined)
  // The box asks for a missing picture again, and reports it.
  await preloadVisualUIImages(urls).catch(() => {})
}

/**
 * Works out the style in layers, the later winning: the defaults, the flat content over them, then
 * what the visual document projects. Without a document or a projected dialogue part, the flat
 * style stands.
 */
function styleOf(
  engine: QEVEngine,
  identity: DialogueStyleIdentity,
  { dialogueBox, dialogueBoxVisualUI: document }: DialogueStyleContent,
): DialogueBoxV2Config {
  const style = dialogueV1ToV2(deepMerge(DEFAULT_DIALOGUE_BOX_CONFIG, dialogueBox))
  const override = document ? projectDialogueStyle(engine, identity, document)?.dialogue : null
  return override ? deepMerge(style, override) : style
}

export function applyDialogueStyleSwitch(engine: QEVEngine, change: DialogueStyleSwitch, passedAt?: number): void {
  if (change.kind === 'patch') {
    patchDialogueBoxRuntimeOverride(engine, change.override)
    injectDialogueBoxToEngine(engine, null, { preserveTextSpeed: true, preserveSlotData: true })
    return
  }
  const { identity, content, override } = change
  // A character style set after passedAt is kept. With passedAt 3, revision 4 keeps it and
  // revision 3 does not; without passedAt it is not kept.
  const keepCharacterStyle = passedAt !== undefined && getCharacterStyleRevision(engine) > passedAt
  setActiveDialogueBoxVisualUIStyle(engine, identity, content.dialogueBoxVisualUI, { keepCharacterStyle })
  setDialogueBoxRuntimeOverride(engine, override)
  injectDialogueBoxToEngine(engine, content.dialogueBox)
}
