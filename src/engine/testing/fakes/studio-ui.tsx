// The studio's editor kit for tests, which import it as "@qev-studio/studio-ui". Plain page elements over what a
// `StudioProvider` holds.
import { type ReactiveStore, useStore } from '@engine/base/reactive-store'
import type * as Kit from '@qev-studio/studio-ui'
import { type ComponentProps, createContext, useContext } from 'react'
import { vi } from 'vitest'

/** The method call that a parameter editor shows. */
export interface FakeMethodCall {
  /**
   * `useParam` reads and writes this store, so a test can look here for what an editor has
   * changed.
   */
  params: ReactiveStore<Record<string, unknown>>
  /**
   * By parameter name. A parameter without an entry gets an empty state.
   */
  paramStates?: Record<string, Kit.ParamState>
  /** By alias. A collection that is missing cannot be read. */
  collections: Record<string, readonly Kit.CollectionRow[]>
  readOnly?: boolean
}

/**
 * What the hooks below read through the nearest `StudioProvider`. Writes go into the stores in
 * place, and a component that subscribed to the key draws again without a new provider value.
 */
export interface FakeStudio {
  story: Kit.StorySnapshot
  sources: Kit.GallerySourcesState
  /** "en-US" by default. */
  locale?: string
  settings: ReactiveStore<Record<string, unknown>>
  /** Makes the studio refuse every write of a setting. */
  refusesSettings?: boolean
  /**
   * Needed only by the hooks for parameter editors, which throw without it. Pages that show
   * settings can leave it out.
   */
  methodCall?: FakeMethodCall
}

/**
 * Null stands for a missing provider, which `useStudio` turns into an error instead of letting a
 * page draw with made-up data.
 */
const StudioContext = createContext<FakeStudio | null>(null)
export const StudioProvider = StudioContext.Provider

function useStudio(): FakeStudio {
  const studio = useContext(StudioContext)
  if (!studio) throw new Error('A studio page needs a StudioProvider.')
  return studio
}

export const useStorySnapshot: typeof Kit.useStorySnapshot = () => useStudio().story
export const useGallerySources: typeof Kit.useGallerySources = () => useStudio().sources
export const useStudioLocale: typeof Kit.useStudioLocale = () => useStudio().locale ?? 'en-US'

/**
 * Subscribes to one key of the settings. The setter answers whether the write was taken: a
 * refusing studio gives false before the store is touched, so the old value stays on show.
 */
export const useSetting: typeof Kit.useSetting = (key) => {
  const { settings, refusesSettings } = useStudio()
  const value = useStore(settings, (state) => state[key])
  const set = (next: unknown) => {
    if (refusesSettings) return false
    settings.update((draft) => {
      draft[key] = next
    })
    return true
  }
  return [value, set]
}

function useMethodCall(): FakeMethodCall {
  const { methodCall } = useStudio()
  if (!methodCall) throw new Error('A parameter editor needs a method call.')
  return methodCall
}

/**
 * One shared array, so that a missing collection gives the same `documents` on every render and
 * does not set off effects that depend on them.
 */
const NO_ROWS: readonly Kit.CollectionRow[] = []

/**
 * An unknown alias gives an error beside the empty rows instead of throwing, so a component can
 * draw its error state. A collection that is there but empty comes without an error.
 */
export const useDataCollection: typeof Kit.useDataCollection = (alias) => {
  const documents = useMethodCall().collections[alias]
  return documents ? { documents } : { documents: NO_ROWS, error: new Error(`No collection ${alias}`) }
}

/**
 * Works like `useSetting`, but on the parameters of the method call, and adds the state of the
 * parameter as a third item.
 */
export const useParam: typeof Kit.useParam = (name) => {
  const { params, paramStates } = useMethodCall()
  const value = useStore(params, (state) => state[name])
  const set = (next: unknown) =>
    params.update((draft) => {
      draft[name] = next
    })
  return [value, set, paramStates?.[name] ?? {}]
}

export const useInspectorEnvironment: typeof Kit.useInspectorEnvironment = () => ({
  readOnly: useMethodCall().readOnly === true,
})

/**
 * Shows nothing on the page. Tests look at the calls it has recorded.
 */
export const toast = vi.fn<typeof Kit.toast>()

export const Panel = ({ children }: ComponentProps<typeof Kit.Panel>) => <main>{children}</main>

/**
 * The children of a collapsible section are in the document even while it is closed, so tests can
 * find them without opening it.
 */
export const Section = ({
  title,
  description,
  collapsible,
  defaultOpen,
  children,
}: ComponentProps<typeof Kit.Section>) =>
  collapsible ? (
    <details open={defaultOpen}>
      <summary>{title}</summary>
      {children}
    </details>
  ) : (
    <section>
      <h2>{title}</h2>
      {description && <p>{description}</p>}
      {children}
    </section>
  )

export const Row = ({ children }: ComponentProps<typeof Kit.Row>) => (
  <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>{children}</div>
)

/** Shows every tab at once, each under its label. */
export const Tabs = ({ ariaLabel, items }: ComponentProps<typeof Kit.Tabs>) => (
  <div role="tablist" aria-label={ariaLabel}>
    {items.map(({ value, label, content }) => (
      <section key={value} data-tab={value}>
        <h3>{label}</h3>
        {content}
      </section>
    ))}
  </div>
)

/**
 * The placeholder is an option with an empty value: it shows while `value` is an empty string, and
 * picking it calls `onChange` with one.
 */
export const Select = ({
  ariaLabel,
  value,
  options,
  placeholder,
  disabled,
  onChange,
}: ComponentProps<typeof Kit.Select>) => (
  <select aria-label={ariaLabel} value={value} disabled={disabled} onChange={({ target }) => onChange(target.value)}>
    {placeholder !== undefined && <option value="">{placeholder}</option>}
    {options.map((option) => (
      <option key={option.value} value={option.value}>
        {option.label}
      </option>
    ))}
  </select>
)

/**
 * The props are spread after `type`, so a caller can override it. The default keeps a click from
 * submitting a surrounding form.
 */
export const Button = ({ children, ...props }: ComponentProps<typeof Kit.Button>) => (
  <button type="button" {...props}>
    {children}
  </button>
)

export const TextInput = ({ ariaLabel, value, placeholder, onChange }: ComponentProps<typeof Kit.TextInput>) => (
  <input
    aria-label={ariaLabel}
    value={value}
    placeholder={placeholder}
    onChange={({ target }) => onChange(target.value)}
  />
)

/**
 * The children stand in only when there are no images. Addresses serve as keys, so they should
 * differ.
 */
export const ImagePreview = ({ images, alt, children }: ComponentProps<typeof Kit.ImagePreview>) =>
  images.length === 0 ? children : images.map((image) => <img key={image} src={image} alt={alt} />)

/**
 * Draws no fields. The excluded names can be read from the attribute, where `['a', 'b']` becomes
 * `a,b`.
 */
export const AutoSettings = ({ exclude = [] }: ComponentProps<typeof Kit.AutoSettings>) => (
  <form data-exclude={exclude.join()} />
)

export const FieldRow = ({ label, description, children }: ComponentProps<typeof Kit.FieldRow>) => (
  <fieldset>
    <legend>{label}</legend>
    {children}
    {description && <small>{description}</small>}
  </fieldset>
)

/**
 * Marks where a field stands. Typing into it does not reach `params`.
 */
export const ParamField = ({ name }: ComponentProps<typeof Kit.ParamField>) => <input name={name} />
