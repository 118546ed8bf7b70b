import type { EventSource } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { ContentUIStatus } from './kinds'
import type { HistoryPlace } from './play-records'
import type { DialogueRevealEffect, DialogueRevealParameters, TypewriterMode } from './text-reveal'
import type { VisualUIDocument } from './visual-ui'

export interface ParagraphShowData {
  /** One text of dialogue markup for each paragraph. */
  texts: string[]
  /** Milliseconds between glyphs. */
  speed?: number
  /** The page belongs to a performance segment, which moves it on instead of the player. */
  timed?: boolean
  groupId?: string
  /** Where to begin when a save or a seek resumes inside the page. */
  startAtIndex?: number
  /** Kept for the texts of a timed page, in the middle of which others may be told. */
  historyPlace?: HistoryPlace
}

export const PARAGRAPH_READ_MODES = ['dim', 'keep', 'hide'] as const
export type ParagraphReadMode = (typeof PARAGRAPH_READ_MODES)[number]

export const PARAGRAPH_FOLLOW_MODES = ['overflow', 'top', 'center'] as const
export type ParagraphFollowMode = (typeof PARAGRAPH_FOLLOW_MODES)[number]

export interface ParagraphPlaybackOverride {
  textSpeed?: number
  charFadeIn?: number
  revealEffect?: DialogueRevealEffect
  revealParameters?: Partial<DialogueRevealParameters>
  readMode?: ParagraphReadMode
  historyLimit?: number
  followMode?: ParagraphFollowMode
}

/** Which style a script's switch has named. */
export type ParagraphStyleSource =
  { kind: 'preset'; presetId: string } | { kind: 'user'; styleId: string } | { kind: 'extension'; key: string }

/** What a style switch of the script has prepared. */
export type ParagraphStyleSwitch =
  | {
      kind: 'replace'
      source: ParagraphStyleSource
      document: VisualUIDocument
      /** Null leaves the playback at its baseline. */
      playback: ParagraphPlaybackOverride | null
    }
  /** The style stays, and the switches before this one as well. */
  | { kind: 'patch'; playback: ParagraphPlaybackOverride }

export interface ParagraphEvents {
  status: ContentUIStatus
  hidden: boolean
}

export interface ParagraphSystemApi extends SubSystem, EventSource<ParagraphEvents> {
  /** Settles when the player continues or, for a timed group, when typing has begun. */
  paragraph(data: ParagraphShowData, contentId?: string): Promise<void>
  /** False when that group is not on screen or refuses the move. */
  advanceTimedParagraph(groupId: string, index: number, mode?: TypewriterMode): Promise<boolean>
  hasTimedParagraphGroup(groupId: string): boolean
  getTimedParagraphGroupId(): string | null
  destroyParagraph(animated?: boolean, options?: { completeTyping?: boolean }): Promise<void>
  showParagraphIfNeeded(animated?: boolean): Promise<void>
  hideParagraphIfNeeded(animated?: boolean): Promise<void>
  isParagraphHidden(): boolean
  getParagraphStatus(): ContentUIStatus

  /** The paragraph that was begun last; -1 without a page. */
  getCurrentParagraphIndex(): number
  /** The last completed paragraph as plain text; null while the page is destroyed. */
  getCurrentParagraphText(): string | null
  /** Captures the playback baseline from the dialogue style, unless there is one. */
  ensurePlaybackBaseline(): Promise<void>
  applyStyleSwitch(change: ParagraphStyleSwitch): void
  /** Drops the playback and visual-UI overrides that the script has set. */
  clearScriptOverrides(): void
}
