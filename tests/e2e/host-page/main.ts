// A page that hands the host adapters to the test, without a game around them.
import { requestAndroidAppExit } from '@engine/application/host/android-exit'
import { ApplicationEnv } from '@engine/application/host/application-env'
import { installPlayerVisibilityAudioLifecycle } from '@engine/application/host/background-audio'
import { tryGetDesktopIpc } from '@engine/application/host/desktop-shell'
import { createPlayerGameWindowController } from '@engine/application/host/game-window'
import { createPlayerAdapters } from '@engine/application/host/player-adapters'

const adapters = createPlayerAdapters()
/**
 * The test reads this very array through `api`, so it is changed in place and never replaced.
 */
const suspendedSounds: string[] = []

installPlayerVisibilityAudioLifecycle({
  enabled: true,
  soundSystem: {
    on() {},
    off() {},
    stopDialogueVoiceBlips() {},
    suspendSoundType(type) {
      suspendedSounds.push(type)
      // Called on release; it takes one entry of this type out again, so the array holds just the
      // types that are suspended now.
      return () => void suspendedSounds.splice(suspendedSounds.indexOf(type), 1)
    },
  },
})

const api = {
  adapters,
  suspendedSounds,
  environment: ApplicationEnv.getEnvironmentInfo(),
  gameWindow: createPlayerGameWindowController({ window: { allowFullscreen: true } }),
  ipc: tryGetDesktopIpc(),
  requestAndroidAppExit,

  async capturedSizeAndColor() {
    const image = new Image()
    image.src = (await adapters.screenshot.captureGameView()) ?? ''
    await image.decode()
    // Drawing the whole picture into a single pixel reduces it to one colour. A pixel of (0, 0,
    // 255) gives `blue`; equal values or an unavailable context give `red`.
    const context = new OffscreenCanvas(1, 1).getContext('2d')
    context?.drawImage(image, 0, 0, 1, 1)
    const [red = 0, , blue = 0] = context?.getImageData(0, 0, 1, 1).data ?? []
    return [image.width, image.height, blue > red ? 'blue' : 'red']
  },
}

declare global {
  // Only `var` makes the name a typed property of `globalThis`, which the assignment below needs.
  var hostPage: typeof api
}
globalThis.hostPage = api
