import { QEVDialogueSystem } from '@engine/components/dialogue-box/dialogue-system'
import { getParagraphPlaybackOverride } from '@engine/components/paragraph/playback'
import { getParagraphScriptStyle } from '@engine/components/paragraph/visual-ui-overrides'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ProjectPersonalization } from '@engine/types/project-meta'
import type { Statement } from './writer'

const BOX_STYLES = { letter: 30, sign: 40 }
const PAGE_STYLES = ['diary', 'poster']

/** Of the one in the cast who has a box of their own. */
export const SPEAKER_STYLE = { cat: { source: 'user', id: 'purr' } }

export const STYLE_META: ProjectPersonalization = {
  userSettings: Object.entries({ ...BOX_STYLES, purr: 50 }).map(([id, text_speed]) => ({
    id,
    dialogueBox: { text_speed },
  })),
  paragraphUserStyles: PAGE_STYLES.map((id) => ({
    id,
    paragraphVisualUI: { version: 2, name: id, canvas: { width: 1920, height: 1080 }, elements: [] },
  })),
}

export const STYLE_STATEMENTS: Statement[] = [
  {
    weight: 4,
    write: ({ dice, block }) => [
      block('switchDialogueStyle', {
        ...dice.pick([{}, { source: 'user', targetId: dice.pick([...Object.keys(BOX_STYLES), 'lost']) }]),
        ...dice.pick([{ textSpeed: dice.roll(20) }, { charFadeIn: dice.roll(20) }, { showWaitForIcon: 'false' }]),
      }),
    ],
  },
  {
    weight: 2,
    write: ({ dice, block }) => [
      block('switchParagraphStyle', {
        ...dice.pick([{}, { source: 'user', targetId: dice.pick([...PAGE_STYLES, 'lost']) }]),
        ...dice.pick([{ textSpeed: dice.roll(20) }, { readMode: 'hide' }, { revealBlur: 2 }, { revealScale: 50 }]),
      }),
    ],
  },
]

/** A closed box still wears what the last line had on. The next line dresses it anew, so only an open one counts. */
export function measureStyles(engine: QEVEngine) {
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const isOpen = dialogue.getDialogueStatus() !== ContentUIStatus.Destroyed
  const box = isOpen && dialogue instanceof QEVDialogueSystem ? dialogue.store.state : undefined
  const face = box?.speakerPortrait
  return {
    box: box?.slotConfigV2,
    // Beside the line of a speaker without one, the box keeps another's.
    face: face?.characterId === box?.characterId && [face?.uri, face?.differential?.selections],
    page: { source: getParagraphScriptStyle(engine).source, playback: getParagraphPlaybackOverride(engine) },
  }
}
