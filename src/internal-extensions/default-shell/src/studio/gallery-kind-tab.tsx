/*
 * Shows the order editor for one of the galleries of a kind, with a select when there are several.
 * The parent passes in the galleries with their entries; the choice among them is kept here.
 * Loading, no gallery and an unreadable source each show a message in place of the editor.
 */
import { type GalleryComponent, Select } from '@qev-studio/studio-ui'
import { useState } from 'react'
import { GalleryOrderEditor } from './gallery-order-editor'
import type { GalleryKind, GalleryOrderEntry } from './order'
import { OrderStatusMessage } from './order-status-message'
import { useGalleryOrderStrings } from './use-strings'

interface BoundGallery {
  component: GalleryComponent
  entries: readonly GalleryOrderEntry[]
  /** One of its sources cannot be read. */
  isUnavailable: boolean
}

interface GalleryKindTabProps {
  kind: GalleryKind
  galleries: readonly BoundGallery[]
  ready: boolean
}

export function GalleryKindTab({ kind, galleries, ready }: GalleryKindTabProps) {
  const strings = useGalleryOrderStrings()
  const [chosenId, setChosenId] = useState<string>()
  // Falls back to the first gallery before a choice is made, and also when the chosen one has
  // since disappeared.
  const chosen = galleries.find(({ component }) => component.id === chosenId) ?? galleries[0]
  if (!ready) return <OrderStatusMessage title={strings.loading} />
  if (!chosen) return <OrderStatusMessage title={strings.noGallery} description={strings.noGalleryHint} />

  const { component, entries, isUnavailable } = chosen
  // The editor's key is built from kind and sources, so a change of either starts it afresh,
  // without the old search or drag. Galleries with the same sources share one key.
  return (
    <>
      {galleries.length > 1 && (
        <Select
          ariaLabel={strings.galleryComponent}
          value={component.id}
          options={galleries.map((gallery) => ({ value: gallery.component.id, label: gallery.component.name }))}
          onChange={setChosenId}
        />
      )}
      {isUnavailable ? (
        <OrderStatusMessage title={strings.sourceFailed} />
      ) : (
        <GalleryOrderEditor
          key={JSON.stringify([kind, component.sharedSource, component.slotSource])}
          component={component}
          entries={entries}
        />
      )}
    </>
  )
}
