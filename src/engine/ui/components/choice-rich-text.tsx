import { useLayoutEffect, useMemo, useRef } from 'react'
import { compileCompletedDialogueFragment } from '../text/completed-fragment'
import { USER_CONTENT } from '../text/user-content'
import './choice-rich-text.css'

/** A choice's text with its dialogue markup drawn in full. */
export function ChoiceRichText({ text }: { text: string }) {
  return useChoiceRichText(text).content
}

/** Compiles the markup once, however often `content` is drawn: each layer of painted text mounts its own copy. */
export function useChoiceRichText(text: string) {
  return useMemo(() => {
    const fragment = compileCompletedDialogueFragment(text)
    return { content: <FragmentCopy fragment={fragment} />, plainText: fragment.textContent }
  }, [text])
}

function FragmentCopy({ fragment }: { fragment: DocumentFragment }) {
  const ref = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => ref.current?.replaceChildren(fragment.cloneNode(true)), [fragment])
  return <span ref={ref} className="choice-rich-text" {...USER_CONTENT} />
}
