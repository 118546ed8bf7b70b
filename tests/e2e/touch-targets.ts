import type { Page } from 'playwright'

const CONTROLS = [
  'a[href], button, input, textarea, [data-qev-takes-press]',
  ...['button', 'checkbox', 'combobox', 'menuitem', 'radio', 'slider', 'switch', 'tab'].map((role) => `[role=${role}]`),
].join()
/** What guidelines for touch ask for, in CSS pixels. */
const FINGER_PX = 44

/**
 * Touches the page around each control that shows, and returns those that a finger could miss: the ones that do not
 * answer in a square of 44 pixels, or up to half the way to their neighbour. The touches press nothing.
 */
export function findMissedControls(page: Page): Promise<{ measured: number; missed: string[] }> {
  return page.evaluate(
    ({ selector, finger }) => {
      let receiver: Element | undefined
      const receive = (event: PointerEvent) => {
        event.stopImmediatePropagation()
        if (event.target instanceof Element) receiver = event.target
      }
      function touch(clientX: number, clientY: number): Element | undefined {
        const touched = { pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true, clientX, clientY }
        receiver = undefined
        document.elementFromPoint(clientX, clientY)?.dispatchEvent(new PointerEvent('pointerdown', touched))
        return receiver
      }
      /** The first, the middle and the last place along one axis. Those beside the screen count inside it. */
      function placesAlong(start: number, end: number, screen: number): number[] {
        const size = Math.max(end - start, finger)
        const first = Math.max(0, Math.min((start + end - size) / 2, screen - size))
        return [first + 1, first + size / 2, Math.min(first + size, screen) - 1]
      }
      function distance({ left, right, top, bottom }: DOMRect, x: number, y: number): number {
        return Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom))
      }
      function isAnsweredAround(control: Element, box: DOMRect): boolean {
        return placesAlong(box.left, box.right, innerWidth).every((x) =>
          placesAlong(box.top, box.bottom, innerHeight).every((y) => {
            const touched = touch(x, y)
            if (touched && control.contains(touched)) return true
            const neighbour = touched?.closest(selector)?.getBoundingClientRect()
            return neighbour !== undefined && distance(neighbour, x, y) <= distance(box, x, y) + 1
          }),
        )
      }

      document.addEventListener('pointerdown', receive, true)
      const shown = [...document.querySelectorAll(selector)]
        .map((control) => ({ control, box: control.getBoundingClientRect() }))
        .filter(({ control, box }) => {
          const middle = document.elementFromPoint((box.left + box.right) / 2, (box.top + box.bottom) / 2)
          return middle !== null && control.contains(middle)
        })
      const missed = shown.filter(({ control, box }) => !isAnsweredAround(control, box))
      document.removeEventListener('pointerdown', receive, true)
      return { measured: shown.length, missed: missed.map(({ control }) => control.outerHTML.slice(0, 200)) }
    },
    { selector: CONTROLS, finger: FINGER_PX },
  )
}
