/*
 * Turns the top-level elements of a document into the entries that a page draws, each with a key,
 * whether it is wanted now, and the placed templates if it is a choice list. The wanted keys of
 * the last commit are remembered, so a frozen page keeps them while the conditions go on changing.
 */
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { useLayoutEffect, useMemo, useRef } from 'react'
import { visualUISelectorId } from '../document/selector-id'
import { type ChoiceTemplateSet, resolveVisualUIChoiceTemplates } from '../widgets/choice-list/templates'
import { normalizeVisualUIChoiceTemplateForHost, type PageLayout } from './layout'

interface PageEntry {
  el: VisualUIElement
  /** Ids can repeat; selector ids cannot. */
  key: string
  wanted: boolean
  /** A template of a choice list, which the list draws. */
  isTemplate: boolean
  templates?: ChoiceTemplateSet
}

interface Options {
  isShown(el: VisualUIElement): boolean
  /** Keeps wanting the elements that were wanted before. */
  frozen: boolean
  layout: PageLayout | undefined
}

/** One entry for each top-level element, in the document's order. */
export function usePageEntries(document: VisualUIDocument, { isShown, frozen, layout }: Options): PageEntry[] {
  const { elements } = document
  const keys = useMemo(() => elements.map(visualUISelectorId), [elements])
  const choices = useMemo(() => resolveVisualUIChoiceTemplates(document), [document])

  const committed = useRef<ReadonlySet<string>>(undefined)
  const shownKeys = () => new Set(keys.filter((_, index) => elements[index] && isShown(elements[index])))
  // A page that is frozen from its first render has no committed set yet and falls back to what is
  // shown.
  const wantedKeys = (frozen && committed.current) || shownKeys()
  // Stored after the commit and not during the render, so a render that React throws away leaves
  // no trace.
  useLayoutEffect(() => {
    committed.current = wantedKeys
  })

  function placedTemplates(list: VisualUIElement): ChoiceTemplateSet | undefined {
    const templates = choices.byChoiceListId.get(list.id)
    if (!templates || !layout) return undefined
    // A template that is not shown stays in its slot, marked as hidden, so the list still receives
    // the complete set.
    const place = (template: VisualUIElement) => ({
      ...normalizeVisualUIChoiceTemplateForHost(list, template, layout),
      hidden: !isShown(template) || undefined,
    })
    return Object.fromEntries(Object.entries(templates).map(([slot, template]) => [slot, place(template)]))
  }

  return elements.map((el, index) => {
    const key = keys[index] ?? el.id
    const isTemplate = choices.templateElements.has(el)
    return { el, key, isTemplate, wanted: !isTemplate && wantedKeys.has(key), templates: placedTemplates(el) }
  })
}
