/*
 * Builds performance segments from short lists and a story game whose input, menu and sound are
 * controlled by the test. It extends the story game rig with the real content read system and
 * fakes for the rest. The fakes share two pieces of state with the returned methods: the open menu
 * flag with its listener, and the set of waiting presses.
 */
import { QEVContentReadSystem } from '@engine/application/content-read/content-read-system'
import type { EngineFactories } from '@engine/application/engine/engine-parts'
import { onAbort } from '@engine/base/signals'
import { OPPerformanceSegment } from '@engine/scripting/performance/performance-segment'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode, PerformanceSegmentCue, PerformanceSegmentData } from '@engine/types/operation'
import { fake } from '../fakes/fake'
import { act, createStoryGame } from './story-game'

/** One cue for each child, which begins at the given time and ends at once. */
export function segment(
  children: readonly (readonly [start: number, node: OPNode])[],
  more: Partial<PerformanceSegmentData> = {},
): OPPerformanceSegment {
  // The child's index links it to its cue. For children at 0 and 500, the second cue has id "1",
  // starts and ends at 500, and covers the nodes from 1 up to but not including 2.
  const cues = children.map(
    ([start], index): PerformanceSegmentCue => ({
      sourceBlockId: `${index}`,
      start,
      end: start,
      kind: 'other',
      objectKeys: [],
      bodyRange: [index, index + 1],
    }),
  )
  const nodes = children.map(([, node]) => node)
  // `more` is spread last, so it can replace the duration of 1000 and even the nodes or cues.
  return new OPPerformanceSegment({ id: 'scene', duration: 1000, forceWatch: false, nodes, cues, ...more })
}

/** A story game that can play segments. Time passes only with the test's fake timers. */
export function createSegmentGame(parts: Partial<EngineFactories> = {}) {
  // `onChange` does nothing until `watchContainers` puts a listener here. A later listener
  // replaces the earlier one.
  const menu = { isOpen: false, onChange: () => {} }
  const presses = new Set<() => void>()
  const story = createStoryGame({
    DeviceInputSystem: () =>
      fake({
        waitForAction: (_, signal) =>
          new Promise((resolve) => {
            presses.add(resolve)
            // An abort settles the wait too, but leaves its resolver in the set. A later press
            // calls it without effect, because a promise settles once.
            onAbort(signal, resolve)
          }),
      }),
    ContentReadSystem: (owner) => new QEVContentReadSystem(owner),
    UISystem: () =>
      fake({
        hasInteractiveModal: () => menu.isOpen,
        watchContainers(listener) {
          menu.onChange = listener
          return () => {}
        },
      }),
    SoundSystem: () => fake({ beginPerformanceSoundScope: () => () => {}, holdPreviewSilence: () => () => {} }),
    ...parts,
  })
  const { engine, scripting, variables } = story
  const read = engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem)
  return {
    ...story,
    add: (name: string) => act(() => variables.setValue(name, Number(variables.getValue(name) ?? 0) + 1)),
    values: () => variables.getSnapshot(),
    play: (nodes: readonly OPNode[]) => void engine.run(nodes),
    /** From the start, with everything read that was played before. */
    playAgain(nodes: readonly OPNode[]) {
      read.startNewReadSession()
      void engine.reload(nodes)
    },
    setMenuOpen(isOpen: boolean) {
      // The flag changes before the listener is told, so a listener that asks
      // `hasInteractiveModal` gets the new state.
      menu.isOpen = isOpen
      menu.onChange()
    },
    /** The player's press where no text takes it. */
    press() {
      for (const answer of presses) answer()
      // Code that awaited a press resumes only after this method has finished, so a new wait that
      // it registers is not cleared here.
      presses.clear()
    },
    waitsFor: () => scripting.getCurrentRunningNode()?.getData(),
  }
}
