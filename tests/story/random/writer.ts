import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import type { Dice } from './dice'

/** What a statement is written with. */
export interface Writer {
  dice: Dice
  /** The fragments that may be called from here. */
  callable: readonly string[]
  /** Those that an extension may call. It calls only forwards, and nothing that leads back, or the story would loop. */
  visitable: readonly string[]
  block(type: string, props?: BlockProps): ChapterBlock
  /** A block whose text no other has. */
  line(type: string, props?: BlockProps): ChapterBlock
  /** The statements of an arm. */
  body(): ChapterBlock[]
}

/** One kind of statement in a random story. A new block type joins by adding one to a table. */
export interface Statement {
  weight: number
  /** It holds other statements, and so is left out from some depth on. */
  nests?: true
  write(writer: Writer): ChapterBlock[]
}
