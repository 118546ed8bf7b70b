/*
 * Draws one entry as a card with its cover, position and sources, and offers three ways to move
 * it: dragging the cover, Alt with an arrow key, and typing a position. The card changes no order
 * itself. It reports drags and target positions through its callbacks, and the parent decides what
 * to save. Positions count from 0 throughout.
 */
import { Button, ImagePreview, TextInput, toast } from '@qev-studio/studio-ui'
import { type DragEvent, type KeyboardEvent, useState } from 'react'
import type { EntrySource, GalleryKind, GalleryOrderEntry } from './order'
import { type GalleryOrderStrings, useGalleryOrderStrings } from './use-strings'

const GLYPHS: Record<GalleryKind, string> = { cg: '▧', music: '♫', fragment: '▷' }
/**
 * Up and left both mean one place earlier, down and right one place later, however many cards
 * stand in a row.
 */
const STEPS = new Map([
  ['ArrowLeft', -1],
  ['ArrowUp', -1],
  ['ArrowRight', 1],
  ['ArrowDown', 1],
])

interface GalleryOrderCardProps {
  entry: GalleryOrderEntry
  /** The entry's place among all `count` entries, also while a search hides some. */
  index: number
  count: number
  isDragged: boolean
  isTarget: boolean
  onDragStart(): void
  onDragOver(): void
  onDragEnd(): void
  onDrop(): void
  /**
   * Takes the place that the card shall have afterwards, from 0 to `count - 1`.
   */
  onMove(index: number): void
}

/**
 * `drag` gathers the remaining props: the two drag flags and the four drag callbacks.
 */
export function GalleryOrderCard({ entry, index, count, onMove, ...drag }: GalleryOrderCardProps) {
  const strings = useGalleryOrderStrings()
  const { kind, entryId, title, album, previewLayers, sources } = entry

  function startDrag({ dataTransfer }: DragEvent): void {
    dataTransfer.effectAllowed = 'move'
    // Some browsers start no drag without data. The drop does not read it back; the parent
    // remembers the dragged entry.
    dataTransfer.setData('text/plain', entryId)
    drag.onDragStart()
  }

  function acceptDrag(event: DragEvent): void {
    // An element refuses drops unless the default action of `dragover` is prevented.
    event.preventDefault()
    event.dataTransfer.dropEffect = 'move'
    drag.onDragOver()
  }

  function drop(event: DragEvent): void {
    // Keeps the browser from handling the dropped text itself, for example by opening it as an
    // address.
    event.preventDefault()
    drag.onDrop()
  }

  function moveByKey(event: KeyboardEvent): void {
    const step = STEPS.get(event.key)
    // Plain arrow keys keep their usual effect.
    if (!event.altKey || step === undefined) return
    // Browsers go back and forward in their history on these keys.
    event.preventDefault()
    // Stops at both ends: at index 0 a step of -1 gives 0 again, which asks for the place the card
    // already has.
    onMove(Math.min(Math.max(index + step, 0), count - 1))
  }

  const idLine = kind === 'cg' ? `${album ? strings.album : strings.single} · ${entryId}` : entryId
  return (
    <li
      className="gallery-order-card"
      data-gallery-entry={entryId}
      data-gallery-position={index}
      data-dragged={drag.isDragged}
      data-target={drag.isTarget}
      onDragOver={acceptDrag}
      onDrop={drop}
    >
      <button
        type="button"
        className="gallery-order-cover"
        aria-label={`${title} · ${strings.drag}`}
        title={strings.dragHint}
        draggable
        onDragStart={startDrag}
        onDragEnd={drag.onDragEnd}
        onKeyDown={moveByKey}
      >
        <ImagePreview images={previewLayers} alt={title}>
          <span className="gallery-order-no-cover">
            <span>{GLYPHS[kind]}</span>
            {kind === 'music' ? strings.music : strings.noCover}
          </span>
        </ImagePreview>
        <span className="gallery-order-index">{index}</span>
        <span className="gallery-order-handle">⠿</span>
      </button>
      <strong className="gallery-order-title" title={title}>
        {title}
      </strong>
      <PositionField title={title} index={index} count={count} onMove={onMove} />
      <details>
        <summary>{`${strings.sources} (${sources.length})`}</summary>
        <p>{idLine}</p>
        {sources.length === 0 && <p>{strings.missing}</p>}
        {sources.map((source, number) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two blocks may have the same names
          <p key={number}>
            {describeSource(source, strings)}
            <br />
            {source.block}
          </p>
        ))}
      </details>
    </li>
  )
}

/**
 * A data source has no chapter and fragment to show, so its name replaces both.
 */
function describeSource(source: EntrySource, strings: GalleryOrderStrings): string {
  const place = source.dataSource ?? `${source.chapter} / ${source.fragment}`
  return `${place} · ${source.automatic ? strings.automatic : strings.explicit}`
}

function PositionField({
  title,
  index,
  count,
  onMove,
}: Pick<GalleryOrderCardProps, 'index' | 'count' | 'onMove'> & { title: string }) {
  const strings = useGalleryOrderStrings()
  // The text is stored with the index it was typed for, so a moved card shows its new position
  // without an effect that resets the field.
  const [typed, setTyped] = useState({ index, text: String(index) })
  // What was typed for one place means nothing once the card stands at another.
  const text = typed.index === index ? typed.text : String(index)

  function move(): void {
    // `Number('')` is 0, so without this check an empty field would move the card to the front.
    const target = text.trim() ? Number(text) : Number.NaN
    // With 5 cards, 0 to 4 are accepted; 5, -1, 1.5 and words give the warning.
    if (Number.isInteger(target) && target >= 0 && target < count) onMove(target)
    else toast({ title: strings.invalidPosition, type: 'warning' })
  }

  return (
    <div className="gallery-order-position">
      <span>{strings.position}</span>
      <TextInput
        ariaLabel={`${title} · ${strings.position} (0–${count - 1})`}
        value={text}
        onChange={(value) => setTyped({ index, text: value })}
      />
      <Button onClick={move}>{strings.move}</Button>
    </div>
  )
}
