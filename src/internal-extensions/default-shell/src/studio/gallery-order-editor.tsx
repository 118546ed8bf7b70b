/*
 * Lets the author arrange the entries of one gallery and saves the result. The collected entries
 * and the saved order are merged into one list, from which the cards are drawn; moves and buttons
 * save a new order, and the merged list follows from it. Search and drag are local state, and
 * positions refer to the whole list even while a search hides part of it.
 */
import { Button, type GalleryComponent, Row, TextInput } from '@qev-studio/studio-ui'
import { useMemo, useRef, useState } from 'react'
import { GalleryOrderCard } from './gallery-order-card'
import { type GalleryOrderEntry, mergeSavedOrder, moveOrderEntry, toOrderItem } from './order'
import { OrderStatusMessage } from './order-status-message'
import { useSavedOrder } from './use-saved-order'
import { useGalleryOrderStrings } from './use-strings'

interface GalleryOrderEditorProps {
  component: GalleryComponent
  entries: readonly GalleryOrderEntry[]
}

interface Drag {
  /** The list in which the drag began; another one ends it. */
  list: readonly GalleryOrderEntry[]
  entryId: string
  /**
   * The card under the pointer, used for highlighting; the drop itself goes by the index of the
   * card that receives it.
   */
  targetId?: string
}

export function GalleryOrderEditor({ component, entries }: GalleryOrderEditorProps) {
  const { kind } = component
  const strings = useGalleryOrderStrings()
  const { scope, items: saved, save } = useSavedOrder(component)
  // The memo is needed for more than speed: a drag is tied to this very array, so a new one on
  // each render would end it at once.
  const merged = useMemo(() => mergeSavedOrder(entries, kind, saved), [entries, kind, saved])
  const [search, setSearch] = useState('')
  const [lastDrag, setDrag] = useState<Drag>()
  const drag = lastDrag?.list === merged ? lastDrag : undefined
  const searchField = useRef<HTMLDivElement>(null)

  // Otherwise the gallery reads other sources, and the texts speak of those instead of the story.
  const isOwnOrder = scope === kind
  if (scope === undefined) return <OrderStatusMessage title={strings.noSources} description={strings.noSourcesHint} />
  if (merged.length === 0) {
    const hint = isOwnOrder ? strings[`${kind}EmptyHint`] : strings.sourceEmptyHint
    return <OrderStatusMessage title={strings[`${kind}EmptyTitle`]} description={hint} />
  }

  // Ignores an index outside the list and a move to the place the entry already has, so neither
  // causes a save.
  function move(entryId: string, index: number): void {
    if (merged[index] && merged[index].entryId !== entryId) save(moveOrderEntry(merged, entryId, index))
  }

  // Puts the collected entries first, in their own order, then the saved ones that nothing
  // unlocks, so these are not lost. The result is stored as an explicit order, whereas a reset
  // stores an empty one.
  function applyCollectedOrder(): void {
    const collected = new Set(entries.map(({ entryId }) => entryId))
    save([...entries, ...merged.filter(({ entryId }) => !collected.has(entryId))].map(toOrderItem))
  }

  // The search may remove the dragged card from the page, and its `dragend` would then not arrive
  // to clear the drag.
  function searchFor(text: string): void {
    setSearch(text)
    setDrag(undefined)
  }

  // The button that was clicked vanishes together with the message, so the focus goes back to the
  // search field.
  function clearSearch(): void {
    searchFor('')
    searchField.current?.querySelector('input')?.focus()
  }

  // Reads `drag`, not `lastDrag`: a drag begun in an earlier list moves nothing.
  function drop(index: number): void {
    if (drag) move(drag.entryId, index)
    setDrag(undefined)
  }

  // The index is taken before filtering. If a search leaves just the entry at 7, its card still
  // shows 7 and moves from there.
  const found = merged.map((entry, index) => ({ entry, index })).filter(({ entry }) => matches(entry, search))
  const mode = isOwnOrder ? strings.mode : strings.sourceMode
  return (
    <div className="gallery-order">
      <p title={strings.dragHint}>
        {saved.length > 0 ? strings.configured : mode} {strings.drag}
      </p>
      <Row gap="small" wrap justify="space-between">
        <div ref={searchField}>
          <TextInput ariaLabel={strings.search} placeholder={strings.search} value={search} onChange={searchFor} />
        </div>
        <Button onClick={applyCollectedOrder}>{isOwnOrder ? strings.script : strings.sourceOrder}</Button>
        <Button disabled={saved.length === 0} onClick={() => save([])}>
          {strings.reset}
        </Button>
      </Row>
      {found.length === 0 && (
        <OrderStatusMessage title={strings.empty} description={strings.searchHint} onClear={clearSearch} />
      )}
      <ol className="gallery-order-cards">
        {found.map(({ entry, index }) => (
          <GalleryOrderCard
            key={entry.entryId}
            entry={entry}
            index={index}
            count={merged.length}
            isDragged={drag?.entryId === entry.entryId}
            isTarget={drag?.targetId === entry.entryId}
            onDragStart={() => setDrag({ list: merged, entryId: entry.entryId })}
            onDragOver={() => {
              // `dragover` fires repeatedly while the pointer rests, so the state is set just when
              // the target changes.
              if (drag && drag.targetId !== entry.entryId) setDrag({ ...drag, targetId: entry.entryId })
            }}
            onDragEnd={() => setDrag(undefined)}
            onDrop={() => drop(index)}
            onMove={(target) => move(entry.entryId, target)}
          />
        ))}
      </ol>
    </div>
  )
}

/**
 * Ignores case. An empty search matches every entry, since each text includes ''.
 */
function matches({ title, entryId, sources }: GalleryOrderEntry, search: string): boolean {
  const texts = [title, entryId, ...sources.flatMap(({ chapter, fragment }) => [chapter, fragment])]
  return texts.join(' ').toLocaleLowerCase().includes(search.toLocaleLowerCase())
}
