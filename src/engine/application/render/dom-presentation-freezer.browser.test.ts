import { paint } from '@engine/testing/probes/pictures'
import { expect, test } from 'vitest'
import { DomPresentationFreezer } from './dom-presentation-freezer'

test('a frozen layer keeps what its canvases show and how far its lists are scrolled', () => {
  const root = document.createElement('div')
  root.innerHTML = `<div class="layer-container dialogue"><canvas width="0"></canvas><div class="face"></div>
    <div class="list" style="height: 20px; overflow: auto; scroll-behavior: smooth"><p style="height: 99px"></p></div></div>`
  root.querySelector('.face')?.append(paint(4, 4, (pen) => pen.fillRect(0, 0, 4, 4)))
  document.body.append(root)
  root.querySelector('.list')?.scrollTo({ top: 30, behavior: 'instant' })

  new DomPresentationFreezer(() => root).onPresentationHoldChanged(true)
  const frozen = root.querySelector('[inert]')
  const face = frozen?.querySelector<HTMLCanvasElement>('.face canvas')?.getContext('2d')
  expect(face?.getImageData(1, 1, 1, 1).data[3]).toBe(255)
  expect(frozen?.querySelector('.list')?.scrollTop).toBe(30)
  root.remove()
})
