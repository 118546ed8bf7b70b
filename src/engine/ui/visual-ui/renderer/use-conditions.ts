/*
 * Answers which elements of a page are visible, and makes the page follow the game variables
 * behind those answers. Each top-level element is searched, with its children and props, for
 * condition groups and ref ids. The answers are packed into strings of "0" and "1": one over all
 * groups, which is read again for variable changes, and one for each element as its revision.
 */
import { isObject } from '@engine/base/records'
import type { VisualUIConditionGroup, VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useCallback, useMemo } from 'react'
import {
  evaluateVisualUIConditionGroup,
  isVisualUIConditionGroup,
  type VisualUIValueReader,
} from '../document/conditions'
import { useVariableSnapshot } from '../runtime/use-variable-snapshot'
import type { VisualUIRuntimeController } from './controller'

export interface Conditions {
  readConditionValue: VisualUIValueReader
  conditionVisible(el: VisualUIElement): boolean
}

/** What an element and everything inside it look up outside the document. */
interface Dependencies {
  groups: VisualUIConditionGroup[]
  refIds: string[]
}

/**
 * Returns the page's conditions, and renders the page again when a game variable changes one of the answers.
 * `revisions` holds a text for each top-level element that changes whenever that element has to render again.
 */
export function useConditions(
  { elements, state }: VisualUIDocument,
  services: VisualUIRuntimeServices,
  controller: VisualUIRuntimeController | undefined,
): { conditions: Conditions; revisions: string[] } {
  const conditions = useMemo((): Conditions => {
    // For UI state the controller's value comes first and the document's initial value second.
    // `??` lets a stored `false` or 0 stand.
    const readConditionValue: VisualUIValueReader = (source, target) =>
      source === 'game'
        ? services.getVariable(target)
        : (controller?.getStateValue(target) ?? state?.find(({ id }) => id === target)?.initialValue)
    // Outside the runtime, elements with unmet conditions stay visible unless the condition
    // preview is on.
    const showsEverything = services.mode !== 'runtime' && !services.editorConditionPreview
    return {
      readConditionValue,
      conditionVisible: ({ visibleIf }) =>
        !visibleIf || showsEverything || evaluateVisualUIConditionGroup(visibleIf, readConditionValue),
    }
  }, [services, controller, state])

  const dependencies = useMemo(() => elements.map((element) => collectDependencies(element)), [elements])
  const allGroups = useMemo(() => dependencies.flatMap(({ groups }) => groups), [dependencies])
  const read = conditions.readConditionValue
  // Outside the runtime, or without a single condition, there is nothing to subscribe to.
  const follows = services.mode === 'runtime' && allGroups.length > 0
  const readAnswers = useCallback(() => answersOf(allGroups, read), [allGroups, read])
  useVariableSnapshot(follows ? services : undefined, readAnswers)

  // Computed in each render, so that a click handler added since the last one shows up. With
  // groups answering true and false and one ref id that has a handler, the text is "101".
  const revisions = dependencies.map(
    ({ groups, refIds }) => answersOf(groups, read) + bits(refIds, (refId) => controller?.hasClickHandler(refId)),
  )
  return { conditions, revisions }
}

function answersOf(groups: readonly VisualUIConditionGroup[], read: VisualUIValueReader): string {
  return bits(groups, (group) => evaluateVisualUIConditionGroup(group, read))
}

/**
 * `undefined` counts as "0", so without a controller each ref id reads as having no handler.
 */
function bits<Item>(items: readonly Item[], test: (item: Item) => boolean | undefined): string {
  let text = ''
  for (const item of items) text += test(item) ? '1' : '0'
  return text
}

/**
 * The walk goes in a fixed order, so a position in the text keeps its meaning while the elements
 * stay the same. Each element gets a fresh visited set, so props shared by two elements count for
 * both.
 */
function collectDependencies(element: VisualUIElement, found: Dependencies = { groups: [], refIds: [] }): Dependencies {
  if (element.visibleIf) found.groups.push(element.visibleIf)
  if (element.refId) found.refIds.push(element.refId)
  collectPropConditions(element.props, found.groups, new Set())
  for (const child of element.children ?? []) collectDependencies(child, found)
  return found
}

/** Props hold conditions too, as a picture's conditional slides do. A script's patch may contain a cycle. */
function collectPropConditions(value: unknown, groups: VisualUIConditionGroup[], visited: Set<object>): void {
  if (!isObject(value) || visited.has(value)) return
  visited.add(value)
  // A group is taken whole and not searched further, since evaluating it gives one answer.
  if (isVisualUIConditionGroup(value)) groups.push(value)
  else for (const member of Object.values(value)) collectPropConditions(member, groups, visited)
}
