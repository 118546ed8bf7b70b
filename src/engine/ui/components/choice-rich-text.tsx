import { useLayoutEffect, useRef } from 'react'
import { compileCompletedDialogueFragment } from '../text/completed-fragment'
import './choice-rich-text.css'

/** A choice's text with its dialogue markup drawn in full. */
export function ChoiceRichText({ text }: { text: string }) {
  const ref = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => ref.current?.replaceChildren(compileCompletedDialogueFragment(text)), [text])
  return <span ref={ref} className="choice-rich-text" data-studio-user-content="" />
}
