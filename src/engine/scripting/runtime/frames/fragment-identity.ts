import type { FragmentFrame, FragmentRef } from '@engine/types/scripting'

const NO_CHAPTER = 'project'

export function fragmentRef(fragmentId: string, chapterId: string | undefined): FragmentRef {
  const owner = chapterId?.trim()
  return owner ? { fragmentId, chapterId: owner } : { fragmentId }
}

export function createFragmentFrame(fragment: FragmentRef, cursorIndex = 0): FragmentFrame {
  const id = `fragment:${fragment.chapterId ?? NO_CHAPTER}:${fragment.fragmentId}`
  return { kind: 'fragment', id, ...fragment, cursorIndex }
}
