import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { HistoryPlace } from '@engine/types/play-records'
import type { DialogueTypewriter } from '@engine/ui/text/typewriter'
import type { DialogueTypewriterOptions } from '@engine/ui/text/typewriter-options'

const log = createLogger('[ParagraphController]')

export interface PageContent {
  texts: readonly string[]
  contentId: string
  historyPlace: HistoryPlace | undefined
  /** The paragraphs before it are complete from the start. */
  startAtIndex: number
  reveal: Pick<DialogueTypewriterOptions, 'fadeInDuration' | 'revealEffect' | 'revealParameters'>
  /** Milliseconds between glyphs. Asked for each paragraph, since the player may change the speed on the page. */
  getTypingSpeed(): number
}

/** One showing of a page. It is over when the page closes or another takes its place, and then reports nothing more. */
export class PageRun {
  isOver = false
  hasTypingStarted = false
  /** One for each paragraph, once the view has drawn the rows. */
  typewriters: readonly DialogueTypewriter[] = []
  private readonly typingStart = createDeferred<boolean>()

  constructor(
    readonly id: number,
    readonly content: PageContent,
  ) {}

  markTypingStarted(): void {
    this.hasTypingStarted = true
    this.typingStart.resolve(true)
  }

  /** False when the run ended before its first glyph. */
  waitForTypingStarted(): Promise<boolean> {
    return this.typingStart.promise
  }

  /** The text stays on screen as it is. */
  end(): void {
    this.isOver = true
    this.typingStart.resolve(false)
    this.forEachTypewriter((typewriter) => typewriter.stopPreservingContent())
  }

  clearText(): void {
    this.forEachTypewriter((typewriter) => typewriter.destroy())
    this.typewriters = []
  }

  private forEachTypewriter(act: (typewriter: DialogueTypewriter) => void): void {
    for (const typewriter of this.typewriters) {
      attempt(
        () => act(typewriter),
        (error) => log.warn('destroy typewriter failed:', error),
      )
    }
  }
}
