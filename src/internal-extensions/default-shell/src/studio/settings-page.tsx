/*
 * Draws the studio page on which the gallery orders are arranged. Story and source snapshots come
 * in from the studio; the story is reduced to a catalog of entries and issues, and each gallery
 * component is then matched with the entries its sources offer. The result is split into one tab
 * per gallery kind, and `GalleryKindTab` does the arranging. Script issues and the remaining
 * extension settings follow below the tabs.
 */
import {
  AutoSettings,
  type GalleryComponent,
  Panel,
  Section,
  Tabs,
  useGallerySources,
  useStorySnapshot,
} from '@qev-studio/studio-ui'
import { useMemo } from 'react'
import { type CatalogIssue, collectBindingEntries, collectGalleryCatalog, isDefaultSource } from './catalog'
import { GalleryKindTab } from './gallery-kind-tab'
import { GALLERY_KINDS, GALLERY_ORDER_SETTING_KEYS } from './order'
import { OrderStatusMessage } from './order-status-message'
import css from './settings-page.css?inline'
import { useGalleryOrderStrings } from './use-strings'

export function SettingsPage() {
  const strings = useGalleryOrderStrings()
  const story = useStorySnapshot()
  const sources = useGallerySources()
  const catalog = useMemo(() => collectGalleryCatalog(story), [story])
  // Needs the catalog first, since `collectBindingEntries` draws on its entries. One unreadable
  // source is enough to mark a gallery as unavailable.
  const galleries = useMemo(
    () =>
      sources.components.map((component) => ({
        component,
        entries: collectBindingEntries(component, sources, catalog.entries),
        isUnavailable: sourcesOf(component).some((source) => sources.unreadableSources.includes(source)),
      })),
    [sources, catalog],
  )
  // Issues come from the scripts, so they are shown only if some gallery reads a default source of
  // its kind.
  const showsIssues =
    catalog.issues.length > 0 &&
    sources.components.some((component) =>
      sourcesOf(component).some((source) => isDefaultSource(component.kind, source)),
    )

  const tabs = GALLERY_KINDS.map((kind) => {
    const ofKind = galleries.filter(({ component }) => component.kind === kind)
    // Galleries of one kind may share entries, and the label counts each id once: `gate, pier` and
    // `pier, tower` make 3, not 4.
    const ids = new Set(ofKind.flatMap(({ entries }) => entries.map(({ entryId }) => entryId)))
    return {
      value: kind,
      label: `${strings[kind]} (${ids.size})`,
      content: <GalleryKindTab kind={kind} galleries={ofKind} ready={story.ready && sources.ready} />,
    }
  })

  return (
    <Panel>
      <style>{css}</style>
      <Section title={strings.title} description={strings.description}>
        {sources.error ? (
          <OrderStatusMessage title={strings.sourceFailed} />
        ) : (
          <Tabs ariaLabel={strings.title} items={tabs} />
        )}
      </Section>
      {showsIssues && <IssueList issues={catalog.issues} />}
      <AutoSettings exclude={GALLERY_ORDER_SETTING_KEYS} />
    </Panel>
  )
}

/**
 * A component may leave a source undefined, so the result holds from none to two sources.
 */
const sourcesOf = ({ sharedSource, slotSource }: GalleryComponent) =>
  [sharedSource, slotSource].filter((source) => source !== undefined)

function IssueList({ issues }: { issues: readonly CatalogIssue[] }) {
  // An issue's `reason` is also the key of its text, so a new reason needs a string in both
  // dictionaries.
  const strings = useGalleryOrderStrings()
  return (
    <Section title={`${strings.issues} (${issues.length})`} collapsible defaultOpen={false}>
      <ul className="gallery-order-issues">
        {issues.map(({ reason, source }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two blocks may have the same names
          <li key={index}>
            {[source.chapter, source.fragment, source.block].join(' / ')}
            <br />
            {strings[reason]}
          </li>
        ))}
      </ul>
    </Section>
  )
}
