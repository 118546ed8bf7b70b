/*
 * Checks under React how extension screens read the dialogue and what happens when one of them
 * throws. The first test binds the hooks to a real event emitter with a made-up controller,
 * changes the line and emits an event, then compares the rendered text. The second puts a throwing
 * component inside the error boundary. Renders, events and unmounts run inside act, so their
 * effects are finished before each check.
 */
import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { DialogueEvents, DialogueLine } from '@engine/types/dialogue'
import { UIExtensionRuntimeErrorBoundary } from '@engine/ui/components/error-boundary'
import { act, createElement, type ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { bindDialogueLineHook, bindDialogueSpeakerPortraitHook } from './dialogue-hooks'

// React warns about the use of act unless this global is set.
beforeEach(() => void vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true))
afterEach(() => void vi.unstubAllGlobals())

const failure = new Error('broken')

function Broken(): never {
  throw failure
}

function Caption({ useLine, usePortrait }: { useLine(): DialogueLine | null; usePortrait(): { hidden: boolean } }) {
  return `${useLine()?.text} ${usePortrait().hidden}`
}

function mount(node: ReactNode) {
  const host = document.createElement('div')
  // The boundary's own onError is what the test looks at, so React's report of the caught error is
  // silenced.
  const root = createRoot(host, { onCaughtError: () => {} })
  act(() => root.render(node))
  return { host, unmount: () => act(() => root.unmount()) }
}

test('a screen follows the line and the box, although the controller answers a new record each time', () => {
  let line: DialogueLine | null = null
  const dialogue = Object.assign(new QEVEventEmitter<DialogueEvents>(), {
    isDialogueHidden: () => line === null,
    controller: {
      // A new copy on each call. A hook that took each new object for a change would render again
      // without end.
      getPresentedDialogueLine: () => line && { ...line },
      getSpeakerPortraitRenderSnapshot: () => ({ portrait: null, preparedSurface: null }),
    },
  })
  const useLine = bindDialogueLineHook(dialogue)
  const usePortrait = bindDialogueSpeakerPortraitHook(dialogue)
  const { host, unmount } = mount(createElement(Caption, { useLine, usePortrait }))
  // There is no line yet, so the optional access gives undefined, which the template turns into
  // text.
  expect(host.textContent).toBe('undefined true')

  line = { characterId: null, speakerName: '', text: '雨停了' }
  // Changing the variable alone would not be noticed; the event is what makes the hooks read
  // again.
  act(() => void dialogue.emit('line', line))
  expect(host.textContent).toBe('雨停了 false')

  unmount()
  // A listener left behind would keep an unmounted screen tied to the dialogue.
  expect(dialogue.hasListeners('line')).toBe(false)
})

test('a failing extension screen is reported and leaves the rest of the page standing', () => {
  const onError = vi.fn()
  const screen = createElement(UIExtensionRuntimeErrorBoundary, { onError }, createElement(Broken))
  const { host, unmount } = mount(createElement('main', null, 'stage', screen))
  expect(host.textContent).toBe('stage')
  expect(onError.mock.calls).toEqual([[failure, expect.anything()]])
  unmount()
})
