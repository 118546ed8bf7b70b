/*
 * Draws a previous button, a count and a next button for a paged layout. It keeps no page of its
 * own: a press hands the target page to onPage, and the count moves once the caller passes the new
 * page back.
 */
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'

interface Props {
  className: string
  services: VisualUIRuntimeServices
  /** From 0. */
  page: number
  totalPages: number
  busy?: boolean
  onPage(page: number): void
}

export function LayoutPager({ className, services, page, totalPages, busy = false, onPage }: Props) {
  const translate = useVisualUIInterfaceTranslator(services)
  const step = (label: string, glyph: string, target: number) => {
    // On page 0 of 3 the targets are -1 and 1, so only the previous button is disabled.
    const isDisabled = busy || target < 0 || target >= totalPages
    // A button with the attribute "disabled" would lose the keyboard focus on the first and the last page.
    return (
      <button
        type="button"
        aria-label={translate(label)}
        aria-disabled={isDisabled}
        onClick={isDisabled ? undefined : () => onPage(target)}
      >
        {glyph}
      </button>
    )
  }
  return (
    <div className={className}>
      {step('上一页', '‹', page - 1)}
      <span>{`${page + 1} / ${totalPages}`}</span>
      {step('下一页', '›', page + 1)}
    </div>
  )
}
