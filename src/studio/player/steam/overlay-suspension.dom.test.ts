/*
 * Runs suspendUnderSteamOverlay with a fake IPC channel, a Steam adapter that reports an active
 * overlay, and a playback object that records the last suspended state. The tests play the
 * overlay's events, the panel's window events and the late diagnostics against each other.
 */
import { NanoEvent } from '@engine/base/nano-event'
import { expect, onTestFinished, test } from 'vitest'
import { STEAM_OVERLAY_CHANNEL, STEAM_TOOLS_ACTIVE_EVENT, suspendUnderSteamOverlay } from './overlay-suspension'

/** The host's diagnostics, which arrive a moment later, say that the overlay is up. */
function open() {
  const channels = new NanoEvent<Record<string, [unknown]>>()
  const playback = { isSuspended: false }
  const release = suspendUnderSteamOverlay(
    {
      setExternalPlaybackSuspended(suspended) {
        playback.isSuspended = suspended
      },
    },
    { request: async () => ({ status: 'ok', data: { overlayActive: true } }) },
    channels,
  )
  // The panel's listener sits on the shared window, so without the release it would still react in
  // later tests.
  onTestFinished(release)
  return { playback, release, overlay: (payload: unknown) => channels.emit(STEAM_OVERLAY_CHANNEL, payload) }
}

const tools = (detail: boolean) => window.dispatchEvent(new CustomEvent(STEAM_TOOLS_ACTIVE_EVENT, { detail }))

test('playback is held until both the overlay and the panel have gone', async () => {
  const { playback, overlay } = open()
  // One microtask is enough: the diagnostics' callback was queued before this continuation.
  await Promise.resolve()
  overlay('nonsense')
  expect(playback.isSuspended).toBe(true)
  tools(true)
  overlay(false)
  expect(playback.isSuspended).toBe(true)
  tools(false)
  expect(playback.isSuspended).toBe(false)
})

test('late diagnostics overwrite neither an event nor the release', async () => {
  const [told, released] = [open(), open()]
  // Both calls come before the diagnostics, whose "true" must then be ignored.
  told.overlay(false)
  released.release()
  await Promise.resolve()
  expect([told.playback.isSuspended, released.playback.isSuspended]).toEqual([false, false])
})
