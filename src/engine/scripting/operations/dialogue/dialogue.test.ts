/*
 * Runs dialogue nodes on a line stage, a rig that records what reaches the box, the stage, the
 * voices, the history and the read records. The same kind of node is played, sought past, shown as
 * the last line of a seek, or skipped, and each form may leave only its own traces. Tags and late
 * loads are driven by hand: tests call the callbacks that the box received and release slow
 * pictures with finishLoading. Where work goes on after a call, a turn of the event loop has to
 * pass before the result is read.
 */
import { sha256Hash } from '@engine/base/sha256'
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createLineStage } from '@engine/testing/rigs/line-stage'
import type { OPDialogue_NodeData } from '@engine/types/dialogue'
import type { ManifestDataSource } from '@engine/types/project'
import { describe, expect, test } from 'vitest'
import { OPCharacterDialogue } from './character-dialogue'
import { OPDialogue } from './dialogue'
import { resetStaticState } from './line-voice'

const portrait = (uri: string) => ({ uri, expression: '' })
const HIDE_ANN = { id: 'ann', visible: false }
/**
 * Each tag changes both the face on stage and the portrait in the box. The last one is glad, so a
 * seek past this line must end with glad in both places.
 */
const TAGGED: OPDialogue_NodeData = {
  text: 'Oh[expression=sad] well[expression=glad].',
  characterId: 'ann',
  speakerPortrait: portrait('box-calm'),
  speakerPortraitTransition: { durationMs: 200 },
  inlineExpressionChanges: { sad: { id: 'ann', uri: 'sad' }, glad: { id: 'ann', uri: 'glad' } },
  inlineSpeakerPortraits: { sad: portrait('box-sad'), glad: portrait('box-glad') },
}
/**
 * Nothing aborts this signal, so the tags called with it run to their end.
 */
const live = new AbortController().signal

describe('a played line', () => {
  test('is recorded under its place, speaker and plain text, and holds the script', async () => {
    const { engine, scripting, history, readNow, lines } = createLineStage()
    const node = new OPDialogue({ text: '[b]Hi[/b][voice=hi.ogg]', characterId: 'ann', name: 'Ann' })
    node.setContentNodeId('content_3')
    const run = node.run(engine)
    await yieldToEventLoop()

    // The id joins the place, the digest of the speaker's id and the digest of the text without
    // markup. The displayed name "Ann" has no part in it.
    const uuid = `content_3_${sha256Hash('ann')}${sha256Hash('Hi')}`
    expect(history).toEqual([
      { uuid, text: 'Hi', characterId: 'ann', name: 'Ann', voiceURI: 'hi.ogg', isReadBefore: false, isChoice: false },
    ])
    expect([...readNow]).toEqual([uuid])
    // Only the voice tag is taken out, as it has become the voice of the line; the styling is left
    // for the box to render.
    expect(lines[0]?.[1].text).toBe('[b]Hi[/b]')
    // The run stays pending until the player goes on, which is why it is awaited only after
    // continue.
    expect(scripting.isPaused).toBe(true)
    await engine.continue()
    await run
  })

  // The speaker may leave the stage only once the box really shows the portrait; otherwise a
  // failed picture would make the speaker vanish from both.
  test.each([
    ['shown', 'ann.png', false],
    ['that does not decode', 'blank.png', true],
    ['that cannot be loaded', 'broken.png', true],
  ])('with a portrait %s', async (_, uri, staysOnStage) => {
    muteConsole('error')
    const { engine, visible, lines } = createLineStage()
    const data = { text: 'Hi', speakerPortrait: portrait(uri), stageCharacterVisibility: HIDE_ANN }
    await new OPDialogue(data).runWithoutPause(engine)
    expect(visible.get('ann')).toBe(staysOnStage)
    expect(lines).toHaveLength(1)
  })

  test('changes box and stage together at a tag, with crossfades that stay out of the node', async () => {
    const { engine, lines, faces, box, finishLoading } = createLineStage()
    const node = new OPDialogue({ ...TAGGED, inlineSpeakerPortraits: { sad: portrait('slow-sad') } })
    await node.runWithoutPause(engine)
    // The fourth argument given to the box is its callback for expression tags, called here as if
    // the text had reached the tag.
    const tag = lines[0]?.[3]?.('sad', live)
    await yieldToEventLoop()
    // Only the box portrait is slow, yet the stage face must wait too, or the two would show
    // different expressions for a while.
    expect([faces.get('ann'), box.portrait?.uri]).toEqual([undefined, 'box-calm'])

    finishLoading()
    await tag
    expect(faces.get('ann')).toBe('sad')
    expect(box.portrait).toEqual({ uri: 'slow-sad', expression: 'sad', transitionMs: 200 })
    // The crossfade and the new portrait must not be written into the node, or the next run would
    // start from them instead of box-calm.
    expect(node.data.speakerPortrait).toEqual(portrait('box-calm'))
  })

  // In both cases the box ends up without a picture, so the stage has to show the speaker again.
  test.each([
    ['removes the portrait', null],
    ['brings a portrait that does not decode', portrait('blank.png')],
  ])('shows its hidden speaker again when a tag %s', async (_, sad) => {
    const { engine, lines, visible } = createLineStage()
    const data = { ...TAGGED, stageCharacterVisibility: HIDE_ANN, inlineSpeakerPortraits: { sad } }
    await new OPDialogue(data).runWithoutPause(engine)
    expect(visible.get('ann')).toBe(false)
    await lines[0]?.[3]?.('sad', live)
    expect(visible.get('ann')).toBe(true)
  })
})

describe('the voice', () => {
  const speak = (voice?: string) => new OPDialogue({ text: 'Hi', voice })

  // A line without a voice leaves the running one alone until the setting changes; a line with its
  // own voice replaces it at once.
  test('plays on through a silent line unless the player says otherwise, and yields to the next voice', async () => {
    const { engine, voices, settings } = createLineStage()
    await speak('one').runWithoutPause(engine)
    await speak().runWithoutPause(engine)
    expect([...voices.keys()]).toEqual(['one'])
    await speak('two').runWithoutPause(engine)
    expect([...voices.keys()]).toEqual(['two'])
    settings.stopVoiceOnNextDialogue = true
    await speak().runWithoutPause(engine)
    expect(voices.size).toBe(0)
  })

  test('holds auto mode until it ends, whatever an older voice reports', async () => {
    const { engine, voices, box } = createLineStage()
    await speak('one').runWithoutPause(engine)
    // Keeps the first voice's callback and id for a late report. That report must not clear the id
    // of the second voice, which auto mode now waits for.
    const [older, olderId] = [voices.get('one'), box.voiceId]
    await speak('two').runWithoutPause(engine)
    older?.('stop', olderId)
    expect(box.voiceId).not.toBe('')
    // A voice that fails to load ends the wait just as one that stops, or auto mode would hang.
    voices.get('two')?.('loaderror', box.voiceId)
    expect(box.voiceId).toBe('')
  })

  test('lets auto mode go when it cannot be played, and when the script starts anew', async () => {
    muteConsole('warn')
    const { engine, box } = createLineStage()
    await speak('broken').runWithoutPause(engine)
    await yieldToEventLoop()
    expect(box.voiceId).toBe('')
    await speak('one').runWithoutPause(engine)
    resetStaticState(engine)
    expect(box.voiceId).toBe('')
  })

  test('is not lost to a second engine that starts anew', async () => {
    const { engine, voices } = createLineStage()
    await speak('one').runWithoutPause(engine)
    // Resetting another engine must not forget the voice playing here. If it did, the next line
    // could not stop "one" and both would sound.
    resetStaticState(createLineStage().engine)
    await speak('two').runWithoutPause(engine)
    expect([...voices.keys()]).toEqual(['two'])
  })

  test('waits for the content of a box that enters with a motion', async () => {
    const { engine, voices, box, lines } = createLineStage()
    box.customMotion = true
    await speak('one').runWithoutPause(engine)
    expect(voices.size).toBe(0)
    // The seventh argument is the callback for the moment the content of the box has entered; the
    // voice starts only then.
    lines[0]?.[6]?.()
    expect(voices.size).toBe(1)
  })
})

describe('a seek', () => {
  test('leaves the state after the last tag, and hands the portrait on to a last line that keeps it', async () => {
    const { engine, scripting, history, lines, faces, box, voices, readNow, visible } = createLineStage()
    await new OPDialogue({ ...TAGGED, voice: 'one', stageCharacterVisibility: HIDE_ANN }).runImmediately(engine)
    // The portrait is deferred and not shown, because the line itself is passed over; only a later
    // line that is displayed may need it.
    expect([faces.get('ann'), box.deferred?.uri, box.portrait]).toEqual(['glad', 'box-glad', null])
    // Passing over a line shows nothing, plays no voice, marks nothing read and leaves the stage
    // visibility alone.
    expect([lines.length, voices.size, readNow.size, visible.size]).toEqual([0, 0, 0, 0])

    // This line has no portrait of its own and asks to keep the former one, so it takes up the
    // deferred box-glad. It is displayed, but does not hold the script.
    await new OPDialogue({ text: 'And', preserveSpeakerPortrait: true }).runImmediatelyAsLastDialogue(engine)
    expect(box.portrait).toEqual({ uri: 'box-glad', expression: 'glad' })
    expect(history.map(({ text }) => text)).toEqual(['Oh well.', 'And'])
    expect([lines.length, scripting.isPaused]).toEqual([1, false])
  })

  test.each(['runImmediately', 'runImmediatelyAsLastDialogue'] as const)(
    '%s goes on without an expression that cannot be loaded',
    async (form) => {
      const errors = muteConsole('error')
      const { engine, faces } = createLineStage()
      // The faces belong to different characters, so the result shows that the broken one is left
      // out while the other is still applied.
      const inlineExpressionChanges = { sad: { id: 'ann', uri: 'broken' }, glad: { id: 'bob', uri: 'glad' } }
      await new OPDialogue({ ...TAGGED, inlineExpressionChanges })[form](engine)
      expect([...faces]).toEqual([['bob', 'glad']])
      expect(errors).toHaveBeenCalledOnce()
    },
  )

  test('that is given up leaves nothing prepared, even what arrives later', async () => {
    const { engine, scripting, held, faces, lines, finishLoading } = createLineStage()
    const inlineExpressionChanges = { sad: { id: 'ann', uri: 'slow' }, glad: { id: 'bob', uri: 'glad' } }
    const run = new OPDialogue({ ...TAGGED, inlineExpressionChanges }).runImmediatelyAsLastDialogue(engine)
    // The abort comes while the slow face is loading. Even glad, which is not slow, must not be
    // applied, and the late arrival must find nothing to change.
    scripting.abortRun()
    await run
    finishLoading()
    await yieldToEventLoop()
    expect([held.size, faces.size, lines.length]).toEqual([0, 0, 0])
  })

  // Only narration whose outcome depends on nothing else may be replayed; a variable, speaker,
  // voice or inherited portrait rules it out.
  test.each<[string, Partial<OPDialogue_NodeData>, boolean]>([
    ['plain narration', {}, true],
    ['a variable', { text: '{{gold}}' }, false],
    ['a name', { name: 'Ann' }, false],
    ['a voice tag', { text: 'Rain.[voice=rain.ogg]' }, false],
    ['a kept portrait', { preserveSpeakerPortrait: true }, false],
  ])('may step back over %s', async (_, data, safe) => {
    const node = new OPDialogue({ text: 'Rain.', ...data })
    await node.runImmediately(createLineStage().engine)
    expect(node.getLastReplaySafeNarrationData() !== null).toBe(safe)
  })
})

describe('skip mode', () => {
  test('stops at a line not read before, which a changed variable makes of it again', () => {
    const { engine, readBefore, variables, settings } = createLineStage()
    const node = new OPDialogue({ text: '{{gold}} coins' })
    variables.set('gold', 1)
    expect(node.shouldBreakSkipMode(engine)).toBe(true)
    // The id starts with a bare underscore, since the node has no place set and no speaker. With
    // gold at 2 the text becomes "2 coins", whose id is not among the read ones.
    readBefore.add(`_${sha256Hash('1 coins')}`)
    expect(node.shouldBreakSkipMode(engine)).toBe(false)
    variables.set('gold', 2)
    expect(node.shouldBreakSkipMode(engine)).toBe(true)
    settings.skipMode = 'all'
    expect(node.shouldBreakSkipMode(engine)).toBe(false)
  })

  // The flags say whether this is the speaker's first portrait-only line and whether the speaker
  // stands on stage. Either one makes the skip load the picture. Without a picture the speaker is
  // put on stage, despite the request to hide.
  test.each([
    ["a speaker's first portrait-only line", true, false, 'ann.png', { loads: 'ann.png', visible: false }],
    ['a later one', false, false, 'ann.png', { loads: undefined, visible: false }],
    ['a speaker who is back on stage', false, true, 'ann.png', { loads: 'ann.png', visible: false }],
    ['a line without a picture', false, false, undefined, { loads: undefined, visible: true }],
  ])('waits for the portrait only where it must: %s', async (_, first, onStage, uri, expected) => {
    const { engine, visible, box } = createLineStage()
    visible.set('ann', onStage)
    const data = { text: 'Hi', speakerPortrait: uri ? portrait(uri) : undefined, stageCharacterVisibility: HIDE_ANN }
    // Not awaited: what counts is the state one turn of the event loop later.
    void new OPDialogue(data, first).skip(engine)
    await yieldToEventLoop()
    expect({ loads: box.portrait?.uri, visible: visible.get('ann') }).toEqual(expected)
  })
})

describe("a character's line", () => {
  const lineOf = (characterId: string) =>
    new OPCharacterDialogue({ text: 'Hi', characterId }, fake<ManifestDataSource>())

  // The style is applied in the step that displays the line, so ann, who is merely passed over,
  // never asks for hers.
  test('puts on its style only when it is shown', async () => {
    const { engine, styles } = createLineStage()
    await lineOf('ann').runImmediately(engine)
    await lineOf('bob').runImmediatelyAsLastDialogue(engine)
    expect(styles).toEqual(['bob'])
  })

  test('is dropped when a load comes while its style is being fetched', async () => {
    const { engine, scripting, history, finishLoading } = createLineStage()
    const run = lineOf('slow').run(engine)
    // The run is over before the style arrives. The check after the fetch has to notice this, or
    // the old line would be recorded in the history of the loaded game.
    scripting.abortRun()
    finishLoading()
    await run
    expect(history).toEqual([])
  })
})
