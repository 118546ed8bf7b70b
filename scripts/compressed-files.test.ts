import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { get, ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { servePlayer } from './serve-player.mjs'

const STORY = JSON.stringify({ lines: Array(200).fill('潮水退了') })

test('text is sent compressed and as the file is now, and sound in the ranges that are asked for', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'served-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const write = (name: string, content: string) => writeFileSync(join(folder, name), content)
  write('故事.json', STORY)
  write('theme.wav', 'a long song')
  const { url, close } = await servePlayer(folder, { player: folder })
  onTestFinished(close)

  const answer = await fetch(`${url}故事.json?v=1`)
  expect(answer.headers.get('content-encoding')).toBe('gzip')
  expect(Number(answer.headers.get('content-length'))).toBeLessThan(STORY.length / 10)
  expect(await answer.text()).toBe(STORY)
  const etag = answer.headers.get('etag') ?? ''
  expect((await fetch(`${url}故事.json`, { headers: { 'if-none-match': etag } })).status).toBe(304)
  write('故事.json', '{"lines":[]}')
  expect(await (await fetch(`${url}故事.json`, { headers: { 'if-none-match': etag } })).text()).toBe('{"lines":[]}')

  const plain = await fetch(`${url}故事.json`, { headers: { 'accept-encoding': 'identity' } })
  expect(plain.headers.get('content-encoding')).toBeNull()
  const part = await fetch(`${url}theme.wav`, { headers: { range: 'bytes=2-5' } })
  expect([part.status, await part.text()]).toEqual([206, 'long'])
  // What is no plain range counts as none.
  for (const range of ['bytes=5-2', 'bytes=5 - 2', 'bytes=-4', 'bytes=0-1,5-6', 'lines=5-2', 'bytes=5-2x']) {
    const whole = await fetch(`${url}theme.wav`, { headers: { range } })
    expect([range, whole.status, await whole.text()]).toEqual([range, 200, 'a long song'])
  }
  write('.env', 'KEY=1')
  write('.notes.json', '{}')
  for (const missing of ['missing.json', '%zz.json', '..%2f..%2fetc/passwd.json', '.env', '%2eenv', '.notes.json']) {
    expect((await fetch(url + missing)).status).toBe(404)
  }
  // Else every game would report errors in the console.
  expect((await fetch(`${url}ui/@qev.internal.default-shell/toolbar.json`)).status).toBe(204)
})

test('a file that cannot be read fails alone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'served-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, 'station.webp')
  writeFileSync(file, 'picture')
  const { url, close } = await servePlayer(folder, { player: folder })
  onTestFinished(close)
  const tooLong = { headers: { range: 'bytes=0-99999999999999999999' } }
  await expect(fetch(`${url}station.webp`, tooLong)).rejects.toThrow()
  // It goes away after the server has looked for it, and before it is opened.
  vi.spyOn(ServerResponse.prototype, 'writeHead').mockImplementationOnce(function (this: ServerResponse) {
    rmSync(file)
    return this
  })
  await expect(fetch(`${url}station.webp`)).rejects.toThrow()
  expect((await fetch(`${url}station.webp`)).status).toBe(404)
})

test('a foreign name that leads to this machine reads nothing', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'served-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'config.json'), '{}')
  const { url, close } = await servePlayer(folder, { player: folder, hostName: 'play.test' })
  onTestFinished(close)
  const { port } = new URL(url)
  const statusFor = (host: string) =>
    new Promise((resolve) =>
      get(`${url}config.json`, { headers: { host } }, (answer) => resolve(answer.resume().statusCode)),
    )
  expect(await statusFor(`localhost:${port}`)).toBe(200)
  expect(await statusFor(`play.test:${port}`)).toBe(200)
  expect(await statusFor(`localhost.elsewhere.test:${port}`)).toBe(403)
})
