import { ReactiveStore } from '@engine/base/reactive-store'
import type { QEVEngine } from '@engine/types/engine'
import { ContentUIStatus } from '@engine/types/kinds'
import type { ParagraphState } from '@engine/types/paragraph'
import { ParseMode, type TypewriterMode } from '@engine/types/text-reveal'
import { dialogueContentParser } from '@engine/ui/text/markup'

const INITIAL_TYPING_SPEED_MS = 50

function closedPage(): ParagraphState {
  return {
    status: ContentUIStatus.Destroyed,
    contentUUID: '',
    allParagraphStrings: [],
    currentDisplayingParagraphIndex: 0,
    isParagraphsContentHidden: true,
    isBackdropHidden: true,
    presentationMotionMode: 'normal',
    startAtIndex: 0,
  }
}

/** The page of paragraphs: its controller writes here and its view draws what it reads from `state`. */
export class ParagraphStore extends ReactiveStore<ParagraphState> {
  /** Milliseconds between glyphs in the next typing step. */
  typingSpeed = INITIAL_TYPING_SPEED_MS
  /** The page's own interval, before the player's text speed scales it. */
  baseTypingSpeed = INITIAL_TYPING_SPEED_MS
  /** The engine whose player settings scale the interval. */
  typingSpeedOwner: QEVEngine | null = null

  constructor() {
    super(closedPage())
  }

  getParagraphStatus = () => this.state.status
  getDestroyed = () => this.state.status === ContentUIStatus.Destroyed
  getContentUUID = () => this.state.contentUUID
  getAllParagraphString = () => this.state.allParagraphStrings
  getCurrentDisplayingParagraphIndex = () => this.state.currentDisplayingParagraphIndex
  getIsParagraphsContentHidden = () => this.state.isParagraphsContentHidden
  getIsBackdropHidden = () => this.state.isBackdropHidden
  getPresentationMotionMode = () => this.state.presentationMotionMode

  updateParagraphStatus = (status: ContentUIStatus) => this.assign({ status })
  setContentUUID = (contentUUID: string) => this.assign({ contentUUID })
  setAllParagraphStrings = (allParagraphStrings: string[]) => this.assign({ allParagraphStrings })
  setCurrentDisplayingParagraphIndex = (index: number) => this.assign({ currentDisplayingParagraphIndex: index })
  setIsParagraphContentHidden = (hidden: boolean) => this.assign({ isParagraphsContentHidden: hidden })
  setIsBackdropHidden = (hidden: boolean) => this.assign({ isBackdropHidden: hidden })
  setPresentationMotionMode = (mode: TypewriterMode) => this.assign({ presentationMotionMode: mode })
  setStartAtIndex = (startAtIndex: number) => this.assign({ startAtIndex })

  /** A start inside the page holds for the next page only. */
  consumeStartAtIndex(): number {
    const { startAtIndex } = this.state
    this.setStartAtIndex(0)
    return startAtIndex
  }

  /** The last paragraph that was typed to its end; empty while the first one is being typed. */
  getCurrentDisplayingParagraphString(mode: ParseMode = ParseMode.Erase): string {
    const { allParagraphStrings, currentDisplayingParagraphIndex } = this.state
    return dialogueContentParser.parse(allParagraphStrings[currentDisplayingParagraphIndex - 1], mode)
  }

  reset(): void {
    this.typingSpeed = INITIAL_TYPING_SPEED_MS
    this.baseTypingSpeed = INITIAL_TYPING_SPEED_MS
    this.typingSpeedOwner = null
    this.assign(closedPage())
  }

  private assign(changes: Partial<ParagraphState>): void {
    this.update((state) => Object.assign(state, changes))
  }
}

/** One for the whole page, so a preview engine must leave it alone. */
export const paragraphStore = new ParagraphStore()
