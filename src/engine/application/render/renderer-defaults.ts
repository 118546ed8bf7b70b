import { GlProgram, Ticker } from 'pixi.js'

// Every renderer hangs on the system ticker, which would ask for frames for ever on an idle page.
Ticker.system.autoStart = false
Ticker.system.stop()

// Filters declare uniforms in both shader stages; with differing precisions the program fails to link.
GlProgram.defaultOptions.preferredFragmentPrecision = 'highp'
