/*
 * Mounts dialogue layer elements on a test page and checks the text, nodes and inline styles that
 * they leave in the DOM. `mountStory` answers the two dialogue hooks with fixed values, so no
 * dialogue has to run. A null line stands for a hidden dialogue box, and the portrait state is
 * given apart from the line.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import type { DialogueLine } from '@engine/types/dialogue'
import type { VisualUISpeakerPortraitState } from '@engine/types/visual-ui-runtime'
import { expect, test } from 'vitest'

const said = (speakerName: string, text = ''): DialogueLine => ({ characterId: null, speakerName, text })

function mountStory(
  elements: Parameters<typeof mountTestPage>[0],
  line: DialogueLine | null,
  speaker?: Partial<VisualUISpeakerPortraitState>,
) {
  // `{{town}}` in the first row below resolves to this variable. The speaker's fields are spread
  // last, so a test names just those that differ from a visible box with nobody speaking.
  return mountTestPage(elements, {
    variables: { town: 'Ashford' },
    services: {
      useDialogueLine: () => line,
      useDialogueSpeakerPortrait: () => ({ portrait: null, preparedSurface: null, hidden: false, ...speaker }),
    },
  })
}

// A missing layer reads as null rather than as an empty string. The narrator's name is one blank,
// which counts as empty, so that layer is not drawn at all.
test.each<[string, DialogueLine | null, [name: string | null, text: string | null]]>([
  ['a line', said('Mio', '[b]Welcome[/b] to {{town}}.'), ['Mio', 'Welcome to Ashford.']],
  ['narration', said(' ', 'Rain.'), [null, 'Rain.']],
  ['a hidden box', null, [null, null]],
])('name and text during %s', (_, line, expected) => {
  const { container } = mountStory([element('name', 'dialogue-name'), element('text', 'dialogue-text')], line)
  const shown = ['name', 'text'].map(
    (layer) => container.querySelector(`[data-visual-ui-dialogue-layer="${layer}"]`)?.textContent ?? null,
  )
  expect(shown).toEqual(expected)
})

test('an empty name keeps its card where the author wants it to', () => {
  // Opacity is given in percent: 40 / 100 becomes the CSS value 0.4.
  const card = element('name', 'dialogue-name', { props: { hideBackgroundWhenEmpty: false, backgroundOpacity: 40 } })
  const { find } = mountStory([card], said(''))
  expect(find('[data-visual-ui-dialogue-name-background]').style.opacity).toBe('0.4')
})

const face = { uri: 'mio.png', expression: 'smile' }

// `visible` is undefined where there is no frame at all. A hidden box keeps both frame and
// picture, which lets the face fade out instead of vanishing.
test.each<[string, Partial<VisualUISpeakerPortraitState>, visible: string | undefined, pictures: number]>([
  ['nobody', {}, undefined, 0],
  ['a speaker', { portrait: face }, 'true', 1],
  ['a speaker behind a hidden box', { portrait: face, hidden: true }, 'false', 1],
  ['a model without a picture', { portrait: { ...face, uri: ' ' } }, 'true', 0],
])('the portrait of %s', (_, speaker, visible, pictures) => {
  const { container } = mountStory([element('face', 'dialogue-portrait')], null, speaker)
  const frame = container.querySelector<HTMLElement>('[data-visual-ui-dialogue-portrait]')
  expect([frame?.dataset.visible, container.querySelectorAll('img').length]).toEqual([visible, pictures])
})

test.each([
  [{}, 1],
  [{ placement: 'text-end' }, 0],
])('a wait cursor with %j', (props, cursors) => {
  const { container } = mountStory([element('cursor', 'dialogue-wait-cursor', { props })], null)
  expect(container.querySelectorAll('[data-dialogue-wait-cursor-visual]')).toHaveLength(cursors)
})

test('a dialogue box in a screen is empty, and darkens the stage only if asked to', () => {
  // 150 lies beyond the range, and the test expects it to end as 100%.
  const box = (id: string, backdropOpacity: number) => element(id, 'dialogue-box', { props: { backdropOpacity } })
  const { container, frame } = mountStory([box('light', 0), box('dark', 150)], said('Mio', 'Hi.'))
  expect(container.textContent).toBe('')
  expect(frame('light').querySelector('[data-visual-ui-dialogue-backdrop]')).toBeNull()
  expect(frame('dark', '[data-visual-ui-dialogue-backdrop]').style.boxShadow).toContain('100%')
})
