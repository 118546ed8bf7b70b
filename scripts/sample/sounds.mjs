import { listAssets, writeAsset } from './manifest.mjs'
import { makeDoor } from './sounds/door.mjs'
import { makeLine } from './sounds/lines.mjs'
import { makeSea } from './sounds/sea.mjs'
import { makeTheme } from './sounds/theme.mjs'
import { encodeWav } from './sounds/wav.mjs'

const SOUNDS = [
  { file: 'bgm/theme.wav', signal: makeTheme() },
  { file: 'se/sea.wav', signal: makeSea() },
  { file: 'se/door.wav', signal: makeDoor() },
  { file: 'voice/welcome.wav', signal: makeLine('你好，欢迎回来') },
  { file: 'voice/light.wav', signal: makeLine('你看，灯亮了') },
]

for (const { file, signal } of SOUNDS) writeAsset(file, encodeWav(signal))
listAssets(
  ['bgm/', 'se/', 'voice/'],
  SOUNDS.map(({ file }) => ({ file, type: 'audio' })),
)
console.log(`Made ${SOUNDS.length} sounds.`)
