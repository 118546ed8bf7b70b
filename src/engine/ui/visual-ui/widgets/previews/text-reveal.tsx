/*
 * Plays a sample line of dialogue in a loop, with the speed and effects of the previewed
 * behaviour. The paint layer hands its content and effect elements back through state setters, and
 * a typewriter then writes into them directly. Each start has its own abort controller, whose
 * signal both destroys the typewriter and ends the loop. Replaced elements are passed to the
 * running typewriter, so a change of paint does not send the line back to its beginning.
 */
import { sleep } from '@engine/base/signals'
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { needsVisualUITextPairedReveal } from '../../../text/paint/layer-styles'
import type { TextPaintStyle } from '../../../text/paint/paint-properties'
import { VisualUITextPaintLayer } from '../../../text/paint/text-paint-layer'
import { DialogueTypewriter } from '../../../text/typewriter'
import type { VisualUIDialoguePreview } from '../../contexts'

const REPLAY_DELAY_MS = 1600

interface Props {
  preview: VisualUIDialoguePreview
  text: string
  paint: TextPaintStyle
  /** Follows the last glyph. */
  afterContent: ReactNode
}

/** Types the sample line over and over, as the document's dialogue behaviour has it. */
export function DialogueTextReveal({ preview, text, paint, afterContent }: Props) {
  const { behavior, replayRevision } = preview
  const [host, setHost] = useState<HTMLElement | null>(null)
  const [mirrorElement, setMirrorElement] = useState<HTMLElement | null>(null)
  const typewriter = useRef<DialogueTypewriter>(undefined)
  // The effect below depends on this flag and not on the element, so swapping one host for another
  // does not restart the line.
  const hasHost = host !== null

  // As an effect event it reads the latest host, mirror and behaviour without making them
  // dependencies of the effect that calls it.
  const type = useEffectEvent((signal: AbortSignal) => {
    if (!host) return
    const started = new DialogueTypewriter(host, {
      text,
      mirrorElement,
      speed: behavior.text_speed,
      fadeInDuration: behavior.char_fade_in_duration,
      revealEffect: behavior.text_reveal_effect,
      revealParameters: behavior.text_reveal_parameters,
    })
    typewriter.current = started
    signal.addEventListener('abort', () => started.destroy())
    void typeRepeatedly(started, signal)
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them starts the line anew
  useEffect(() => {
    const stop = new AbortController()
    type(stop.signal)
    return () => stop.abort()
  }, [hasHost, text, behavior, replayRevision])

  // A change of the paint may replace the elements in the middle of a line.
  useLayoutEffect(() => {
    // On the first mount no typewriter exists yet, because layout effects run before the effect
    // that creates it. The optional call then does nothing, and the constructor receives the host
    // instead.
    if (host) typewriter.current?.setElement(host)
  }, [host])
  useLayoutEffect(() => typewriter.current?.setMirrorElement(mirrorElement), [mirrorElement])

  const isPaired = needsVisualUITextPairedReveal(paint)
  return (
    <VisualUITextPaintLayer
      commandContentHost
      paintStyle={paint}
      contentRef={setHost}
      effectRef={setMirrorElement}
      afterContent={afterContent}
      contentProps={{
        'data-visual-ui-dialogue-text-effect-preview': '',
        'data-visual-ui-dialogue-text-paint': '',
        'data-preview-revision': replayRevision,
      }}
      style={{ pointerEvents: 'none', ...(isPaired && { display: 'block', width: '100%' }) }}
    />
  )
}

async function typeRepeatedly(typewriter: DialogueTypewriter, signal: AbortSignal): Promise<void> {
  // The signal is checked before each line. A line that is under way is stopped by the abort
  // listener, which destroys its typewriter.
  while (!signal.aborted) {
    await typewriter.start()
    await sleep(REPLAY_DELAY_MS, signal)
  }
}
