import { createRef, useLayoutEffect, useState } from 'react'
import type { QEVDialogueBoxController } from '../dialogue-box-controller'

export type BoxElements = ReturnType<typeof useBoxElements>

/** Refs for the elements that the controller fades, moves and types into. It gets them when the view mounts. */
export function useBoxElements(controller: QEVDialogueBoxController) {
  const [refs] = useState(() => ({
    backdrop: createRef<HTMLDivElement>(),
    frame: createRef<HTMLDivElement>(),
    box: createRef<HTMLDivElement>(),
    nameBackground: createRef<HTMLDivElement>(),
    name: createRef<HTMLDivElement>(),
    text: createRef<HTMLDivElement>(),
    textMotion: createRef<HTMLSpanElement>(),
    textContent: createRef<HTMLSpanElement>(),
  }))

  useLayoutEffect(() => {
    const hasName = () => !!controller.getPresentedDialogueLine()?.speakerName
    const name = mounted(refs.name)
    const nameBackground = mounted(refs.nameBackground)
    const frame = mounted(refs.frame)
    const text = mounted(refs.text)
    const box = mounted(refs.box)
    controller.attachElements(
      name,
      nameBackground,
      box,
      frame,
      text,
      mounted(refs.textContent),
      mounted(refs.textMotion),
    )
    const removers = [
      controller.attachSupplementalAnimationElement(mounted(refs.backdrop)),
      controller.attachDialogueMotionElement('dialogue-backdrop', mounted(refs.backdrop)),
      controller.attachDialogueMotionElement('dialogue-frame', frame),
      controller.attachDialogueMotionElement('dialogue-name', nameBackground, hasName),
      controller.attachDialogueMotionElement('dialogue-name', name, hasName),
      controller.attachDialogueMotionElement('dialogue-text', text),
    ]
    return () => {
      for (const remove of removers) remove()
    }
  }, [controller, refs])

  return refs
}

function mounted({ current }: { current: HTMLElement | null }): HTMLElement {
  if (!current) throw new Error('The dialogue box must draw all of its layers from the start')
  return current
}
