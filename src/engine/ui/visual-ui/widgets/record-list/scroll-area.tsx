import { type CSSProperties, type ReactNode, useLayoutEffect, useMemo, useRef } from 'react'
import { VisualUISmartScrollbar, visualUISmartScrollbarViewportClass } from '../../projection/scrollbar'
import type { RoleReader } from '../../projection/scrollbar-geometry'
import type { VisualUISubTemplate } from '../../style-preset/containers'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import { ViewportWatch, ViewportWatchContext } from './near-viewport'
import './record-list.css'

interface Props {
  of: Pick<WidgetProps, 'services' | 'renderTemplateElement'>
  scrollbar: VisualUISubTemplate | undefined
  roleOf: RoleReader
  /** Changes with the cells. */
  contentKey: string
  /** The box holds one page at a time, and scrolls only where that is too tall for it. */
  isPaged?: boolean
  /** A new one brings the box back to its top. */
  startKey?: string
  /** The name of the scrollbar. */
  label: string
  className: string
  style?: CSSProperties
  /** Cells that ask `useNearViewport` whether to hold their content. */
  children: ReactNode
}

/** A box that scrolls any number of cells, beside a scrollbar that is drawn from a template. */
export function RecordScrollArea({
  of,
  scrollbar,
  roleOf,
  contentKey,
  isPaged,
  startKey,
  label,
  className,
  style,
  children,
}: Props) {
  const translate = useVisualUIInterfaceTranslator(of.services)
  const boxRef = useRef<HTMLDivElement>(null)
  const watch = useMemo(() => new ViewportWatch(boxRef), [])
  const shownKey = useRef(startKey)
  useLayoutEffect(() => {
    // Not at first: it would lay out all cells once more.
    if (shownKey.current !== startKey && boxRef.current) boxRef.current.scrollTop = 0
    shownKey.current = startKey
  }, [startKey])
  return (
    <div className="vui-records-scroll-row">
      <div
        ref={boxRef}
        className={`vui-records-scroll ${className} ${scrollbar ? visualUISmartScrollbarViewportClass : ''}`}
        data-visual-ui-scroll-container={isPaged ? undefined : true}
        style={style}
      >
        <ViewportWatchContext value={watch}>{children}</ViewportWatchContext>
      </div>
      {scrollbar && (
        <VisualUISmartScrollbar
          {...scrollbar}
          scrollElementRef={boxRef}
          contentKey={contentKey}
          roleOf={roleOf}
          renderTemplateElement={of.renderTemplateElement}
          ariaLabel={translate(label)}
        />
      )}
    </div>
  )
}
