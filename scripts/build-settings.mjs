const AES_KEY_START_LENGTH = 25

/** The oldest web view that the player runs in: the first with `color-mix` in styles. */
export const BUILD_TARGET = 'chrome111'

/** For tests and for trying the sample under the desktop stand-in. Never ship a game with them. */
export const TEST_BUILD_SETTINGS = {
  VITE_AES_KEY_START: 'only-for-tests-and-sample',
}

/**
 * A desktop build with a key of its own making could not read yesterday's saves, so it is refused.
 * @param {string} mode
 * @param {Record<string, string | undefined>} settings
 */
export function checkBuildSettings(mode, settings) {
  const keyStart = settings.VITE_AES_KEY_START
  if (!keyStart && mode === 'desktop') {
    throw new Error(
      `A build for the desktop shell needs VITE_AES_KEY_START: ${AES_KEY_START_LENGTH} characters, the same for every release of the game. Set it in the environment or in .env.local.`,
    )
  }
  if (keyStart && (keyStart.length !== AES_KEY_START_LENGTH || !/^[ -~]+$/.test(keyStart))) {
    throw new Error(`VITE_AES_KEY_START must be exactly ${AES_KEY_START_LENGTH} ASCII characters.`)
  }
}
