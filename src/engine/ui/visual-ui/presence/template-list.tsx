import { Children, isValidElement, type ReactNode, use, useId, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { VisualUITemplateIndexContext, VisualUITemplateMotionContext } from './template-motion'
import { useVisualUIElementPresence } from './use-element-presence'
import { useTemplateExitMs } from './use-template-exit'

interface ListProps {
  /** Each with a key. */
  children?: ReactNode
  /** The item index for all descendants; an enclosing list's by default. */
  index?: number
}

/** Keeps the items that left a list mounted, after the current ones, until their template elements have left too. */
export function VisualUITemplateList({ children, index }: ListProps) {
  const inheritedIndex = use(VisualUITemplateIndexContext)
  const current = keyedChildren(children)
  const signature = [...current.keys()].join('\0')

  const [list, setList] = useState<{ signature: string; leaving: readonly string[] }>({ signature, leaving: [] })
  const committed = useRef(current)
  let { leaving } = list
  if (list.signature !== signature) {
    leaving = [...committed.current.keys()].filter((key) => !current.has(key))
    setList({ signature, leaving })
  }

  const items = new Map(current)
  for (const key of leaving) items.set(key, committed.current.get(key))
  useLayoutEffect(() => {
    committed.current = items
  })

  const forget = (gone: string) =>
    setList((now) =>
      now.leaving.includes(gone) ? { ...now, leaving: now.leaving.filter((key) => key !== gone) } : now,
    )

  return (
    <VisualUITemplateIndexContext value={index ?? inheritedIndex}>
      {Array.from(items, ([key, item]) => (
        <TemplatePresenceItem key={key} desired={current.has(key)} onAbsent={() => forget(key)}>
          {item}
        </TemplatePresenceItem>
      ))}
    </VisualUITemplateIndexContext>
  )
}

function keyedChildren(children: ReactNode): ReadonlyMap<string, ReactNode> {
  return new Map(
    Children.toArray(children).map((child, position) => [(isValidElement(child) && child.key) || `${position}`, child]),
  )
}

interface ItemProps {
  desired: boolean
  children: ReactNode
  onAbsent(): void
}

/** An item has no motion of its own: it appears at once, and stays for as long as its template elements need. */
function TemplatePresenceItem({ desired, children, onAbsent }: ItemProps) {
  const id = useId()
  const outer = use(VisualUITemplateMotionContext)
  const exitMs = useTemplateExitMs(desired, outer, ({ scopes }) => scopes.includes(id))
  const { rendered, visibilityExiting } = useVisualUIElementPresence({
    desired,
    enabled: outer?.enabled ?? false,
    pageExiting: outer?.exiting ?? false,
    exit: { durationMs: exitMs, delayMs: 0 },
  })
  useLayoutEffect(() => {
    if (!rendered) onAbsent()
  }, [rendered, onAbsent])

  const motion = useMemo(
    () =>
      outer && {
        ...outer,
        scopes: [...outer.scopes, id],
        visible: outer.visible && desired,
        exiting: outer.exiting || visibilityExiting,
      },
    [outer, id, desired, visibilityExiting],
  )
  return rendered ? <VisualUITemplateMotionContext value={motion}>{children}</VisualUITemplateMotionContext> : null
}
