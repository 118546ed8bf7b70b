import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import type { UIRenderResult } from '@engine/types/ui'
import { UIBase } from '@engine/ui/ui-base'
import './coming-screen.css'

/** Keeps the place of a modal screen that is still opening, and with it the input. */
export class ComingScreen extends UIBase {
  constructor() {
    super(undefined)
  }

  render(): UIRenderResult {
    return { component: ComingScreenMark, props: {} }
  }
}

function ComingScreenMark() {
  return <div className="coming-screen" aria-busy="true" />
}

/**
 * Tells the player that a screen is coming, from the request until its page has loaded. The style sheet shows it, so
 * that it runs on while the page takes the place of the `ComingScreen`.
 */
export function ComingScreenSign() {
  return <div className="coming-screen-sign" aria-hidden {...{ [PAGE_CAPTURE_OVERLAY_ATTRIBUTE]: '' }} />
}
