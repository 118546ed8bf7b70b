import { ReactiveStore } from '@engine/base/reactive-store'
import { ContentUIStatus } from '@engine/types/kinds'
import { ParseMode, type TypewriterMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'

interface ParagraphState {
  status: ContentUIStatus
  /** Empty once a closed page has left the screen. */
  allParagraphStrings: string[]
  /** The paragraph being typed or, once it has finished, the next one. */
  currentDisplayingParagraphIndex: number
  /** The paragraph that was begun last, which the page shows as the current one. -1 without a page. */
  activeParagraphIndex: number
  isBackdropHidden: boolean
  presentationMotionMode: TypewriterMode
}

const CLOSED_PAGE: ParagraphState = {
  status: ContentUIStatus.Destroyed,
  allParagraphStrings: [],
  currentDisplayingParagraphIndex: 0,
  activeParagraphIndex: -1,
  isBackdropHidden: true,
  presentationMotionMode: 'normal',
}

/** The page of paragraphs: its controller writes here and its view draws what it reads. */
export class ParagraphStore extends ReactiveStore<ParagraphState> {
  constructor() {
    super(CLOSED_PAGE)
  }

  /** The last paragraph that was typed to its end, as plain text; empty while the first one is being typed. */
  getCurrentDisplayingParagraphString(): string {
    const { allParagraphStrings, currentDisplayingParagraphIndex } = this.state
    return dialogueContentParser.parse(allParagraphStrings[currentDisplayingParagraphIndex - 1], ParseMode.Erase)
  }

  assign(changes: Partial<ParagraphState>): void {
    this.update((state) => Object.assign(state, changes))
  }
}
