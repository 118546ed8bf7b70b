import type { StageCharacterFocus, StageCharacterWriter } from '@engine/types/stage'
import { isDefaultFocus, isSameFocus } from '../../direction/stage-character-focus'

/**
 * Follows the focus that play would keep for each character. The last request alone does not tell: one who was focused
 * and released stays out of the portrait camera's zoom, while one who never had a focus does not.
 */
export class FocusRecords {
  private readonly byCharacter = new Map<string, StageCharacterFocus | undefined>()

  constructor(private readonly writer: StageCharacterWriter) {}

  get(id: string): StageCharacterFocus | undefined {
    return this.byCharacter.has(id) ? this.byCharacter.get(id) : this.writer.getCharacterFocus(id)
  }

  record(id: string, focus: StageCharacterFocus, isCameraBound: boolean): void {
    if (!isCameraBound && isDefaultFocus(focus)) this.forget(id)
    else if (!isSameFocus(this.get(id), focus)) this.byCharacter.set(id, focus)
  }

  forget(id: string): void {
    this.byCharacter.set(id, undefined)
  }

  /** For when the characters stand. */
  commit(): void {
    for (const [id, focus] of this.byCharacter) this.writer.restoreCharacterFocus(id, focus)
  }
}
