// @vitest-environment jsdom
import { uuid } from '@engine/base/uuid'
import { block } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import type { ArchiveRecord } from '@engine/types/archive'
import type { ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { filesOf } from './random/project'

const DIM = 0.8
const SOFT = 0.88
const TRANSITIONS_OVER_MS = 1000

const lightSpeakers = (speakingBrightness: number) =>
  block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: 'custom', speakingBrightness })
const showBoth = () => ['ann', 'bob'].map((characterId) => block('showCharacter', { characterId }))
const say = (characterId: string, text: string) => textBlock('dialogue', text, { characterId, showCharacter: true })

const fragment = (id: string, blocks: ChapterBlock[]) => ({
  id,
  blocks: blocks.map((each, index) => ({ ...each, id: `${id}-${index}` })),
})

const firstDay = fragment('day', [
  ...showBoth(),
  say('ann', 'carried in'),
  lightSpeakers(1.4),
  block('choiceStart'),
  block('choiceOption', { text: 'Go' }),
  say('bob', 'in the arm'),
  lightSpeakers(1.6),
  say('ann', 'changed in the arm'),
  block('choiceEnd'),
  say('ann', 'after the arm'),
  block('callFragment', { fragmentId: 'aside' }),
  say('ann', 'after the call'),
])
const aside = fragment('aside', [say('bob', 'in the call'), lightSpeakers(1.8)])
const nextDay = fragment('next', [...showBoth(), say('bob', 'next chapter'), textBlock('narration', 'narrated')])

const files = () =>
  filesOf(
    {
      seed: 0,
      chapters: [
        { id: 'c0', fragments: [fragment('start', [lightSpeakers(1.2)])] },
        { id: 'c1', fragments: [firstDay, aside] },
        { id: 'c2', fragments: [nextDay] },
      ],
      schedule: {
        id: 'days',
        entryChapterIds: ['c0'],
        scheduledChapterIds: ['c1', 'c2'],
        strategy: { type: 'linear' },
      },
    },
    uuid(),
  )

/** `saved` is the state that the running chapter was compiled from, as its schedule and fragment frames hold it. */
const LINES = [
  { text: 'carried in', ann: 1.2, bob: DIM, saved: [1.2, 1.2] },
  { text: 'in the arm', ann: DIM, bob: 1.4, saved: [1.2, 1.2] },
  { text: 'changed in the arm', ann: 1.6, bob: DIM, saved: [1.2, 1.2] },
  { text: 'after the arm', ann: 1.4, bob: DIM, saved: [1.2, 1.2] },
  { text: 'in the call', ann: DIM, bob: 1.4, saved: [1.2, 1.2] },
  { text: 'after the call', ann: 1.4, bob: DIM, saved: [1.2, 1.2] },
  { text: 'next chapter', ann: DIM, bob: 1.4, saved: [1.4, 1.4] },
  { text: 'narrated', ann: SOFT, bob: SOFT, saved: [1.4, 1.4] },
]

async function playToTheEnd(game: Game) {
  const lines: object[] = []
  const saves: ArchiveRecord[] = []
  for (; !game.isOver; await game.advance()) {
    if (game.isAsked) continue
    await game.pass(TRANSITIONS_OVER_MS)
    const save = await game.save()
    const sprites = game.engine.getRenderLayer('NormalCharacter').getSpriteList()
    const frames = save.internalSystemDatas.scriptingSystem?.frames ?? []
    saves.push(save)
    lines.push({
      text: game.text,
      ...Object.fromEntries(sprites.map((sprite) => [sprite.id, sprite.getCharacterStyleSnapshot().brightness])),
      saved: frames.flatMap((frame) =>
        frame.kind === 'stack' ? [] : [frame.portraitPerformance?.props.speakingBrightness],
      ),
    })
  }
  return { lines, saves }
}

test('the speaker is lit by the state in force in arms, calls and later chapters, played or loaded', async () => {
  const game = await launch(files())
  const { lines, saves } = await playToTheEnd(game)
  expect(lines).toEqual(LINES)

  // The engine has reached a later state than most of these saves were made in.
  for (const [index, save] of saves.entries()) {
    await game.load(save)
    expect((await playToTheEnd(game)).lines).toEqual(LINES.slice(index))
  }
  game.quit()

  for (const [index, save] of saves.entries()) {
    const fresh = await launch(files(), save)
    expect((await playToTheEnd(fresh)).lines).toEqual(LINES.slice(index))
    fresh.quit()
  }
})
