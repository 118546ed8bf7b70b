import { getTextFromContent } from '@engine/content/block'
import type { ChapterBlock } from '@engine/types/chapter'
import type { RandomProject } from './project'

/** Takes out runs of blocks, then single ones, for as long as the project still fails. Unpaired markers are harmless. */
export async function shrink(
  failing: RandomProject,
  fails: (project: RandomProject) => Promise<boolean>,
): Promise<RandomProject> {
  const project = structuredClone(failing)
  const fragments = project.chapters.flatMap((chapter) => chapter.fragments)
  const countBlocks = () => fragments.flatMap(({ blocks }) => blocks).length
  for (let before = Number.POSITIVE_INFINITY; countBlocks() < before; ) {
    before = countBlocks()
    for (const fragment of fragments) {
      for (let length = fragment.blocks.length; length >= 1; length = Math.floor(length / 2)) {
        for (let start = 0; start < fragment.blocks.length; ) {
          const { blocks } = fragment
          fragment.blocks = blocks.toSpliced(start, length)
          if (!hasLostGuard(blocks, fragment.blocks) && (await fails(project))) continue
          fragment.blocks = blocks
          start += length
        }
      }
    }
  }
  return project
}

/** A block whose prop `guards` names another stays as long as that one does, or the story would differ by design. */
function hasLostGuard(before: ChapterBlock[], after: ChapterBlock[]): boolean {
  return before.some((guard) => !after.includes(guard) && after.some(({ id }) => id === guard.props?.guards))
}

export function describeProject({ chapters, schedule, preprocessingChapterId }: RandomProject): string {
  const lines = chapters.flatMap(({ id, fragments, fragmentFlow }) => [
    `chapter ${id}${id === preprocessingChapterId ? ' (preprocessing)' : ''} ${JSON.stringify(fragmentFlow) ?? ''}`,
    ...fragments.flatMap((fragment) => fragment.blocks.map((block) => `  ${fragment.id} ${describeBlock(block)}`)),
  ])
  return [...lines, `schedule ${JSON.stringify(schedule)}`].join('\n')
}

/** With the text, whose camera tags are percent-encoded. */
function describeBlock({ id, type, props, content }: ChapterBlock): string {
  return `${id} ${type} ${JSON.stringify(props)} ${decodeURIComponent(getTextFromContent(content))}`.trimEnd()
}
