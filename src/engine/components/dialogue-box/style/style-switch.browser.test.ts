/*
 * Switches the style of a running game in a real browser and watches what the player would see.
 * The line is finished and the hook added before the switch, so the colour check shows that hooks
 * still apply to a line already on screen. The pictures are preloaded first, and the new
 * background must then appear without the box passing through its loading state.
 */
import { paint } from '@engine/testing/probes/pictures'
import { playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import type { DialogueStyleSwitch } from '@engine/types/dialogue-style'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { addDialogueStyleHook } from './style-hooks'

const frame = (backgroundImage: string) => ({
  canvas: { width: 1920, height: 1080 },
  elements: [
    {
      id: 'dialogue-frame',
      type: 'dialogue-frame',
      rect: { x: 0, y: 800, w: 1920, h: 280 },
      props: { backgroundImage },
    },
  ],
})

test('a style whose pictures were loaded ahead shows at once, and the line on screen keeps what extensions make of it', async () => {
  const game = await playDialogue([quickLine('Hi.')])
  addDialogueStyleHook(game.engine, () => ({ styles: { dialogue: { text_styles: { color: 'rgb(1, 2, 3)' } } } }))
  await game.reaches('Hi. complete')

  // Every asset address resolves to this picture drawn on the spot, so no server is needed and the
  // new background is recognised by its data:image address.
  const picture = paint(64, 64, (pen) => pen.fillRect(0, 0, 64, 64)).toDataURL()
  vi.spyOn(game.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem), 'getURL').mockImplementation(() => picture)
  const change: DialogueStyleSwitch = {
    kind: 'replace',
    identity: { source: 'user', id: 'paper' },
    content: { dialogueBoxVisualUI: frame('paper.png') },
    override: null,
  }
  await game.dialogue.preloadStyleSwitch(change)
  // A loading state could come and go between two polls, so each value is collected as it is set.
  // The observer has to be in place before the switch is applied.
  const states = new Set<string | undefined>()
  const box = game.find('[data-dialogue-assets]')
  new MutationObserver(() => states.add(box.dataset.dialogueAssets)).observe(box, { attributes: true })
  game.dialogue.applyStyleSwitch(change)

  await expect.poll(() => getComputedStyle(game.find('.dialog-bg')).backgroundImage).toContain('data:image')
  await expect.poll(() => getComputedStyle(game.find('.text')).color).toBe('rgb(1, 2, 3)')
  expect(states).not.toContain('loading')
})
