import { getOrCreate } from '@engine/base/maps'
import { sha256Hash } from '@engine/base/sha256'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ParseMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'

// The digests in the ids of `scripting/operations/content-ids.ts`: any change to how they are made turns every line unread.

/** A story has few speakers and many lines. */
const speakerDigests = new Map<string, string>()

export function speakerDigest(speaker: string): string {
  if (!speaker) return ''
  return getOrCreate(speakerDigests, speaker, () => sha256Hash(speaker))
}

/** The digest of a node's text, kept for as long as the text resolves the same: every seek asks for it again. */
export class TextDigest {
  #text = ''
  #digest = ''

  constructor(private readonly mode: ParseMode) {}

  of(text: string): string {
    if (text !== this.#text) {
      this.#text = text
      this.#digest = text && sha256Hash(dialogueContentParser.parse(text, this.mode))
    }
    return this.#digest
  }
}

export function wasReadBefore(engine: QEVEngine, contentId: string): boolean {
  return engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem).isContentReadBefore(contentId)
}

/** Marking again what an earlier session has read would move it into this session, and so make it unskippable. */
export function markRead(engine: QEVEngine, contentId: string): void {
  if (wasReadBefore(engine, contentId)) return
  engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem).setContentRead(contentId)
}

export function skipsUnreadText(engine: QEVEngine): boolean {
  return engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).getOption('skipMode') === 'all'
}
