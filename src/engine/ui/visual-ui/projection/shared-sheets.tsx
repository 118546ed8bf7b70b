import { getOrCreate } from '@engine/base/maps'
import { readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { createContext, type ReactNode, use, useId, useLayoutEffect, useState } from 'react'

/** One style element for each distinct sheet, for as long as any item uses it. */
class SharedSheets {
  private host: HTMLElement | null = null
  private readonly sheets = new Map<string, { element: HTMLStyleElement; users: number }>()
  private readonly instances = new Map<string, string>()

  constructor(private readonly id: string) {}

  readonly attach = (host: HTMLElement | null): void => {
    this.host = host
    for (const { element } of this.sheets.values()) host?.append(element)
  }

  /** By text, because a token in an element's CSS gives each item a sheet of its own. */
  instanceFor(customCss: string): string {
    return getOrCreate(this.instances, customCss, () => `${this.id}-${this.instances.size}`)
  }

  retain(css: string): () => void {
    const sheet = getOrCreate(this.sheets, css, () => {
      const element = document.createElement('style')
      element.textContent = css
      this.host?.append(element)
      return { element, users: 0 }
    })
    sheet.users++
    return () => {
      if (--sheet.users > 0) return
      sheet.element.remove()
      this.sheets.delete(css)
    }
  }
}

const SharedSheetsContext = createContext<SharedSheets | undefined>(undefined)

/** The projections inside compile and mount each element's custom CSS once, however many items repeat the element. */
export function SharedTemplateSheets({ children }: { children: ReactNode }) {
  const id = useId()
  const [sheets] = useState(() => new SharedSheets(id))
  return (
    <SharedSheetsContext value={sheets}>
      {children}
      <div hidden ref={sheets.attach} />
    </SharedSheetsContext>
  )
}

/** The name under which an element's CSS is scoped: the projection's own, unless the items share their sheets. */
export function useTemplateInstance(element: VisualUIElement, own: string): string {
  return use(SharedSheetsContext)?.instanceFor(readText(element.style?.customCss)) ?? own
}

export function TemplateSheet({ css }: { css: string }) {
  const shared = use(SharedSheetsContext)
  useLayoutEffect(() => shared?.retain(css), [shared, css])
  return shared ? null : <style>{css}</style>
}
