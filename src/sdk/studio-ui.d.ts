// The part of the studio's editor kit that our studio pages import as "@qev-studio/studio-ui". The studio brings the
// module, so there is no program behind these declarations.
import type { ReactNode } from 'react'

export interface StoryBlock {
  id?: string
  type?: string
  props?: Readonly<Record<string, unknown>>
  children?: readonly StoryBlock[]
}

export interface StoryFragment {
  id: string
  name?: string
  disabled?: unknown
  blocks: readonly StoryBlock[]
}

export interface StoryChapter {
  id: string
  name?: string
  disabled?: unknown
  fragments: readonly StoryFragment[]
}

export interface StoryScene {
  id: string
  name?: string
  layers?: readonly { kind?: string; assetPath?: string }[]
}

export interface StorySnapshot {
  ready: boolean
  chapters: readonly StoryChapter[]
  scenes: readonly StoryScene[]
}

/** A gallery in the interface that is bound to the Gallery system slot. */
export interface GalleryComponent {
  id: string
  name: string
  kind: 'cg' | 'music' | 'fragment'
  sharedSource?: string
  slotSource?: string
}

export interface GallerySourcesState {
  ready: boolean
  error?: unknown
  components: readonly GalleryComponent[]
  /** The records of each data source that could be read, by its id. */
  records: Readonly<Record<string, readonly unknown[]>>
  unreadableSources: readonly string[]
}

export function useStorySnapshot(): StorySnapshot
export function useGallerySources(): GallerySourcesState
/** A setting of the package by its full key. The setter returns whether the write was accepted. */
export function useSetting(key: string): readonly [value: unknown, set: (value: unknown) => boolean]
/** The locale code of the studio's interface. */
export function useStudioLocale(): string
export function toast(notice: { title: string; type: 'warning' | 'error' }): void

/** A document of a project's data collection. */
export interface CollectionRow {
  id: string
  [column: string]: unknown
}

/** What the studio knows of a parameter beside its value. */
export interface ParamState {
  /** The project variable that stands in the place of a literal value. */
  variable?: string
  isInvalid?: boolean
}

/** The rows of the collection that the project binds to the alias. */
export function useDataCollection(alias: string): { documents: readonly CollectionRow[]; error?: unknown }
/** A parameter of the method call that is being edited. */
export function useParam(name: string): readonly [value: unknown, set: (value: unknown) => void, state: ParamState]
export function useInspectorEnvironment(): { readOnly: boolean }

interface Container {
  children?: ReactNode
}

export function Panel(props: Container): ReactNode
export function Section(
  props: Container & { title: string; description?: string; collapsible?: boolean; defaultOpen?: boolean },
): ReactNode
export function Row(props: Container & { gap?: 'small'; wrap?: boolean; justify?: 'space-between' }): ReactNode
export function Tabs(props: {
  ariaLabel: string
  items: readonly { value: string; label: string; content: ReactNode }[]
}): ReactNode
export function Select(props: {
  ariaLabel: string
  value: string
  options: readonly { value: string; label: string }[]
  /** Shown while no option has the value. */
  placeholder?: string
  disabled?: boolean
  onChange(value: string): void
}): ReactNode
export function Button(props: Container & { disabled?: boolean; onClick(): void }): ReactNode
export function TextInput(props: {
  ariaLabel: string
  value: string
  placeholder?: string
  onChange(value: string): void
}): ReactNode
/** Pictures stacked bottom first, or the children when there is none. */
export function ImagePreview(props: Container & { images: readonly string[]; alt: string }): ReactNode
/** A form of the settings that the package declares. */
export function AutoSettings(props: { exclude?: readonly string[] }): ReactNode
/** A labelled field with an optional note under it. */
export function FieldRow(props: Container & { label: string; description?: string }): ReactNode
/** The standard editor of a parameter. */
export function ParamField(props: { name: string }): ReactNode
