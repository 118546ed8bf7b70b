import type { BlockConverter, BlockProps } from '@engine/types/chapter'
import type { PerformancePart } from './performance/part'

/** All that the compiler knows of one type of block. `converters/table.ts` lists them. */
export interface BlockType {
  /** Null for notes, drafts and markers, which make no operation by themselves. */
  convert: BlockConverter | null
  /** Without any of these props the block does nothing, which the check of a project tells the author. */
  needsOneOf?: readonly string[]
  /** The block shows the text in its `content`, which authors sometimes write as a prop. */
  showsContent?: true
  /** The names by which translations find its texts, besides "text" for its `content`. */
  translatedProps?(props: BlockProps): readonly string[]
  /** The converter reads the flag itself, since a disabled block of the type still does something. */
  worksDisabled?: true
  /** Compiling it may need the grammar of conditions, which is fetched before for stories that have any. */
  holdsCondition?: true
  performance: PerformancePart
}
