/*
 * Plays one long story once, saving and photographing it at every line, and then expects the same
 * picture at a line however it is reached: by resuming in a fresh engine, seeking, loading or
 * skipping. Except after transitions cut short and skipping, the sounds are compared too. The
 * tests share the playthrough and a game id, which lets their own games open its saves.
 */
import { uuid } from '@engine/base/uuid'
import { block } from '@engine/testing/fixtures/blocks'
import { describe, expect, test, vi } from 'vitest'
import { watchAudioGraph } from './audio-graph'
import { type Game, openGame, PATIENCE, SCARCE_MEMORY } from './game'
import { animate, compile, say, scene, show, sound, speak } from './sample'
import { countDifferingPixels, expectStoredPictures } from './screen'

const story = () =>
  compile([
    [
      scene({ sceneId: 'station' }),
      sound('BGM', 'bgm/theme.wav', { volume: '80', fadeDuration: '100' }),
      sound('SE', 'se/sea.wav', { soundId: 'sea', volume: '30' }),
      sound('SE', 'se/door.wav', { loop: 'false' }),
      show('mio', 'calm', 'left'),
      show('tang', 'calm', 'right', { motionPreset: 'fade', distance: 'far' }),
      say('enter'),

      // Neither change is waited for, so the second is asked for while the first still runs.
      scene({ sceneId: 'lighthouse', transitionMode: 'fade-to-black' }),
      scene({ sceneId: 'post-office', mouseParallaxEnabled: 'true' }),
      show('mio', 'smile', 'left'),
      block('updateCharacter', { characterId: 'tang', expression: 'laugh', position: 'center', distance: 'near' }),
      block('adjustVolume', { soundType: 'BGM', volume: '50', fadeDuration: '100' }),
      say('move'),
    ],
    animate('mio', { x: 270, alpha: 0.6 }),
    animate('tang', { rotation: 0.2 }),
    animate('post-office-3', { y: 120 }, 'post-office'),
    [
      say('slide'),

      scene({ sceneId: 'post-office' }),
      block('updateCharacter', { characterId: 'mio', expression: 'sad', position: 'right' }),
      block('stopSound', { soundType: 'SE', soundId: 'sea', fadeDuration: '100' }),
      speak('tang', 'calm', 'left', 'o[expression=surprised]h'),

      scene({ uri: 'images/scenes/station-sky.webp' }),
      block('removeCharacter', { characterId: 'mio', motionPreset: 'classic' }),
      block('stopSound', { soundType: 'BGM', action: 'pause' }),
      say('leave'),

      // Plain pictures all have one scene id. The sky must not stay behind the cliff.
      scene({ uri: 'images/scenes/lighthouse-cliff.webp', transitionMode: 'cover' }),
      block('removeCharacter', { characterId: 'all', motionPreset: 'classic' }),
      show('tang', 'laugh', 'left'),
      // She came first, but stands in front now.
      show('mio', 'calm', 'left', { distance: 'far' }),
      block('stopSound', { soundType: 'BGM', action: 'resume' }),
      say('again'),
    ],
  ])

interface Line {
  text: string
  /** The gains of the sounds that loop there. */
  loops: Record<string, number>
  /** The sounds that start on the way from the line before. */
  started: string[]
}

/**
 * A volume of 80 is a gain of 0.8. The names in `loops` stand in alphabetical order because they
 * are compared with a sorted list. The door does not loop, so it appears only among the starts. At
 * 'leave' the sea has been stopped and the theme is paused; resuming it counts as a new start at
 * 'again'.
 */
const LINES: Line[] = [
  { text: 'enter', loops: { sea: 0.3, theme: 0.8 }, started: ['door', 'sea', 'theme'] },
  { text: 'move', loops: { sea: 0.3, theme: 0.5 }, started: [] },
  { text: 'slide', loops: { sea: 0.3, theme: 0.5 }, started: [] },
  { text: 'oh', loops: { theme: 0.5 }, started: [] },
  { text: 'leave', loops: {}, started: [] },
  { text: 'again', loops: { theme: 0.5 }, started: ['theme'] },
]

type AudioGraph = Awaited<ReturnType<typeof watchAudioGraph>>

/**
 * A line as it was played: `slot` serves to load it, `cursorIndex` to seek to it, and `picture` is
 * what every other way there is measured against.
 */
interface Place extends Line {
  slot: number
  cursorIndex: number
  picture: HTMLCanvasElement
}

async function expectSounds(audio: AudioGraph, { text, loops }: Line, started: string[]): Promise<void> {
  // Polled because fades take their time: on the way to 'move' the theme sinks from 0.8 to 0.5
  // within 100 ms. The starts are taken after that, and taking them clears the list for the next
  // line.
  await expect.poll(audio.loops, { ...PATIENCE, message: text }).toEqual(Object.entries(loops))
  expect(audio.takeStarted(), text).toEqual(started)
}

describe('a story of scenes, characters and sounds', () => {
  const gameId = uuid()
  let playThrough: Promise<Place[]> | undefined

  async function playAndSave(): Promise<Place[]> {
    const audio = await watchAudioGraph()
    const game = await openGame({ gameId })
    const places: Place[] = []
    void game.engine.run(story())
    for (const [slot, line] of LINES.entries()) {
      await (slot === 0 ? game.restAt(line.text) : game.advanceTo(line.text))
      await expectSounds(audio, line, line.started)
      const { cursorIndex } = await game.archive.save(slot)
      places.push({ ...line, slot, cursorIndex, picture: await game.picture() })
    }
    // Closed here and not left to the end of the test, because the test that set off the
    // playthrough goes on to open games and watch sounds of its own.
    game.close()
    audio.stop()
    return places
  }

  /** Played once, by whichever test comes first. */
  function played(): Promise<Place[]> {
    // The promise is kept, not its result, so later callers join the same run. If it fails, it
    // fails for all of them.
    playThrough ??= playAndSave()
    return playThrough
  }

  async function expectPicture(game: Game, { text, picture }: Place): Promise<void> {
    await game.restAt(text)
    // A soft check reports the line and lets the remaining ones be compared as well.
    expect.soft(countDifferingPixels(await game.picture(), picture), text).toBe(0)
  }

  test('looks as it should when played', async () => {
    const places = await played()
    await expectStoredPictures(
      'story',
      places.map(({ text, picture }) => [text, picture]),
    )
  })

  test('comes back in a fresh engine from the save of any line, each looping sound started once', async () => {
    const places = await played()
    const audio = await watchAudioGraph()
    for (const place of places) {
      const game = await openGame({ gameId })
      await game.resume(story(), place.slot)
      await expectPicture(game, place)
      // A fresh engine is silent, so exactly the looping sounds have to start. At 'enter' these
      // are the sea and the theme, but not the door.
      await expectSounds(audio, place, Object.keys(place.loops))
      // The audio watch is shared by all rounds, so a sound left looping would be counted at the
      // next place.
      game.close()
    }
  })

  test('is the same after a seek to the next line, and after a load over a later one', async () => {
    const [first, ...later] = await played()
    const audio = await watchAudioGraph()
    const game = await openGame({ gameId, config: SCARCE_MEMORY })
    void game.engine.run(story())
    await game.restAt(first?.text ?? '')
    // Both loops of 'enter' must have started before the list of starts is cleared, or they would
    // be counted for 'move'.
    await expect.poll(() => audio.loops().length, PATIENCE).toBe(2)
    audio.takeStarted()
    for (const place of later) {
      expect(game.engine.seekTo(place.cursorIndex)).toBe(true)
      await expectPicture(game, place)
      // A seek forward starts only what playing on would have started: nothing up to 'leave', then
      // the theme at 'again'.
      await expectSounds(audio, place, place.started)
    }
    // The engine stands at 'again' now, so the loads go backwards through 'leave', 'oh', 'slide'
    // and 'move', each over a later line.
    for (const place of later.slice(0, -1).toReversed()) {
      await game.archive.load(place.slot)
      await expectPicture(game, place)
      // Unlike a seek, a load starts the looping sounds anew even if they were playing: from 'oh'
      // to 'slide' both the sea and the theme count as started.
      await expectSounds(audio, place, Object.keys(place.loops))
    }
  })

  test('is the same after a seek or a load from the middle of a transition, and after skipping', async () => {
    // Picks the places at index 0, 2 and 5: 'enter', 'slide' and 'again'.
    const [enter, , slide, , , last] = await played()
    if (!enter || !slide || !last) throw new Error('The story lost a line.')
    const game = await openGame({ gameId, config: SCARCE_MEMORY })
    const nodes = story()
    void game.engine.run(nodes)
    await game.restAt(enter.text)

    await game.advanceIntoTransition()
    await game.archive.load(enter.slot)
    await expectPicture(game, enter)

    // The load has put the story back at 'enter', so this enters the same transition again, to be
    // broken off by a seek this time.
    await game.advanceIntoTransition()
    game.engine.seekTo(slide.cursorIndex)
    await expectPicture(game, slide)

    // Without a stop, skipping would run off the end of the story.
    const beforeLast = nodes[last.cursorIndex - 1]
    // Skipping calls this in place of the `skip` of the node just before the last line. It turns
    // skip mode off, so the story comes to a stop at 'again'. The nodes were compiled for this
    // test, so no other run is affected.
    if (beforeLast) vi.spyOn(beforeLast, 'skip').mockImplementation(() => game.scripting.directlySetSkipMode(false))
    game.scripting.directlySetSkipMode(true)
    await expectPicture(game, last)
  })
})
