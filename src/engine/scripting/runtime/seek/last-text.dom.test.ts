/*
 * Plays a line and then a schedule whose chapter opens with a line or a choice, saves there and
 * loads the save. The schedule's action runs live and again during the load, and each time notes
 * the text on screen just before it calls the chapter.
 */
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { createSpokenStory } from '@engine/testing/rigs/spoken-story'
import { act, choice, line } from '@engine/testing/rigs/story-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { OPDialogue } from '../../operations/dialogue/dialogue'

test.each([
  ['a line', () => new OPDialogue({ text: 'Morning', speed: 0 }), 'Morning'],
  ['a choice', () => choice('door', [line('Open')]), 'Night'],
])(
  'a load inside a chapter that begins with %s keeps the text of before off the screen meanwhile',
  async (_, createFirst, shown) => {
    const { engine, dialogue, shownText, advance, waitsAt, save } = createSpokenStory({
      ParagraphSystem: ENGINE_FACTORIES.ParagraphSystem,
    })
    const textOnScreen = () => (dialogue.isDialogueHidden() ? undefined : shownText())
    const whileChapterLoads: (string | undefined)[] = []
    // Created outside the action, so that the live pass and the load call the chapter with the
    // same nodes.
    const nodes = [createFirst()]
    const schedule = act(async () => {
      const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
      await scripting.withScheduleFrame('days', async (frame) => {
        Object.assign(frame, { phase: 'chapter', activeChapterId: 'day' })
        // A performance that is replayed does so, and under the lock a hidden text is usually brought back.
        const unlock = scripting.acquirePerformanceInputLock()
        // Lets work waiting on the lock take its turn before the text is looked at.
        await Promise.resolve()
        unlock()
        whileChapterLoads.push(textOnScreen())
        await scripting.callFragment('main', nodes, { chapterId: 'day' })
      })
    })
    void engine.run([new OPDialogue({ text: 'Night', speed: 0 }), schedule])
    await waitsAt()
    await advance()
    expect(textOnScreen()).toBe(shown)

    await engine.reloadFromArchive(await save())
    await waitsAt()
    // 'Night' comes from the live pass, undefined from the load, which holds the old line back.
    expect([whileChapterLoads, textOnScreen()]).toEqual([['Night', undefined], shown])
  },
)
