import { type ReadableStore, useStore } from '@engine/base/reactive-store'
import type { UIRenderResult } from '@engine/types/ui'
import { compileCompletedDialogueFragment } from '@engine/ui/text/completed-fragment'
import { USER_CONTENT } from '@engine/ui/text/user-content'
import { UIBase } from '@engine/ui/ui-base'
import { useLayoutEffect, useRef } from 'react'
import type { FloatingTextState } from './playback'
import { type FloatingTextLook, floatingTextCss } from './text-style'
import './floating-text.css'

interface Props {
  text: string
  look: FloatingTextLook
  store: ReadableStore<FloatingTextState>
}

export class FloatingTextUI extends UIBase<Props> {
  render(): UIRenderResult<Props> {
    return { component: FloatingTextComponent, props: this.data }
  }
}

function FloatingTextComponent({ text, look, store }: Props) {
  const state = useStore(store, (whole) => whole)
  const boxRef = useRef<HTMLDivElement>(null)
  const contentRef = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => contentRef.current?.replaceChildren(compileCompletedDialogueFragment(text)), [text])
  // After every change of state, because one may start a transition while the text is suspended.
  useLayoutEffect(() => (state.isSuspended && boxRef.current ? pauseAnimations(boxRef.current) : undefined), [state])

  if (state.phase === 'done') return null
  return (
    <div
      ref={boxRef}
      className="floating-text"
      data-floating-text-phase={state.phase}
      data-floating-text-suspended={state.isSuspended || undefined}
      style={floatingTextCss(look, state)}
    >
      <span ref={contentRef} {...USER_CONTENT} />
    </div>
  )
}

/** Returns the function that plays them on. */
function pauseAnimations(root: HTMLElement): () => void {
  const animations = root.getAnimations({ subtree: true }).filter(({ playState }) => playState === 'running')
  for (const animation of animations) animation.pause()
  return () => {
    for (const animation of animations) if (animation.playState === 'paused') animation.play()
  }
}
