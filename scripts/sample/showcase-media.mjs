// Draws the showcase's pictures and records its two videos: `npm run sample:media`. No two recordings have the
// same bytes, so the files are committed in showcase/media, from where `npm run sample:showcase` copies them.
import { writeFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { launchOptions } from '../chromium.mjs'
import { CAT_PICTURES } from './models/live2d/cat-picture.mjs'
import { catPage } from './models/spine-cat-page.mjs'
import { openRasterizer } from './pictures/rasterizer.mjs'
import { scenePictures, sceneRecords } from './pictures/scenes.mjs'
import { box, dot, line, moved, radial, shape, svgDocument, vertical } from './pictures/svg.mjs'
import { MEDIA_FOLDER } from './showcase/media.mjs'

const QUALITY = 0.9

/** Each is drawn around its middle; a particle, at the size of the nearest one. */
const PICTURES = {
  flake: { width: 56, height: 56, drawing: dot(0, 0, 28, radial('#ffffff, #ffffff 0.45, #ffffff00')) },
  drop: { width: 12, height: 220, drawing: box(-4, -110, 8, 220, vertical(-110, 110, '#dcebff00, #f0f6ff'), 4) },
  leaf: {
    width: 150,
    height: 90,
    drawing: [
      shape('M-52 0C-34 -48 34 -44 72 0C34 44 -34 48 -52 0Z', vertical(-40, 40, '#ffb238, #d8401c')),
      line('M-70 4L56 0M-28 2L-4 -22M-28 2L-4 24M6 1L26 -17M6 1L26 18', '#7a2410', 4),
    ],
  },
  'spine-cat': catPage,
}

/** The demo's scenes with all their layers, at the size of a thumbnail. */
const SCENES = Object.fromEntries(
  sceneRecords.map(({ id, layers = [] }) => {
    const drawings = layers.map(({ assetPath }) => scenePictures.find(({ file }) => file === assetPath)?.drawing)
    return [id, { width: 480, height: 270, drawing: moved('scale(0.25) translate(-960 -540)', drawings) }]
  }),
)

/**
 * Runs in the page: paints a canvas and plays a sound in real time, and returns the recording in Base64.
 * @param {{ film: 'opening' | 'rain', seconds: number, bitsPerSecond: number }} job
 */
async function record({ film, seconds, bitsPerSecond }) {
  const [width, height] = [640, 360]
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('The page cannot draw.')
  const audio = new AudioContext()
  const microphone = audio.createMediaStreamDestination()
  const scatter = (seed = 0) => (((Math.sin(seed * 127.1) * 43758.5) % 1) + 1) % 1

  const films = {
    opening: {
      paint(progress = 0) {
        const horizon = height * 0.66
        const sky = pen.createLinearGradient(0, 0, 0, horizon)
        sky.addColorStop(0, `hsl(225 55% ${14 + 22 * progress}%)`)
        sky.addColorStop(1, `hsl(${350 + 45 * progress} 85% ${42 + 28 * progress}%)`)
        pen.fillStyle = sky
        pen.fillRect(0, 0, width, height)
        pen.fillStyle = '#fff1c4'
        pen.beginPath()
        pen.arc(width / 2, horizon + 24 - 80 * progress, 34, 0, 2 * Math.PI)
        pen.fill()
        pen.fillStyle = '#16304f'
        pen.fillRect(0, horizon, width, height)
        pen.fillStyle = '#ffd99a'
        for (let row = 1; row < 12; row++) {
          const length = (24 + 9 * row) * (0.3 + progress) * (1 + 0.3 * Math.sin(row * 2 + progress * 14))
          pen.fillRect((width - length) / 2, horizon + row * 10 - 4, length, 2)
        }
        pen.fillStyle = `rgb(255 255 255 / ${Math.min(1, progress * 2)})`
        pen.font = '44px serif'
        pen.textAlign = 'center'
        pen.fillText('D A Y B R E A K', width / 2, 90)
      },
      sound() {
        for (const [index, frequency] of [262, 330, 392, 523].entries()) {
          const start = audio.currentTime + index * 0.5
          const volume = new GainNode(audio, { gain: 0 })
          volume.gain.setTargetAtTime(0.18, start, 0.02)
          volume.gain.setTargetAtTime(0, start + 0.15, 0.6)
          const tone = new OscillatorNode(audio, { type: 'triangle', frequency })
          tone.connect(volume).connect(microphone)
          tone.start()
        }
      },
    },
    // On black, which screen blending lets the stage show through. Every drop falls a whole number of times, so it loops.
    rain: {
      paint(progress = 0) {
        pen.fillStyle = '#000'
        pen.fillRect(0, 0, width, height)
        for (let drop = 1; drop <= 70; drop++) {
          const falls = 3 + (drop % 3)
          const y = ((scatter(drop) + progress * falls) % 1) * (height + 60) - 30
          const x = scatter(drop + 0.5) * (width + 60) - y * 0.15
          pen.strokeStyle = `rgb(200 220 255 / ${0.14 * falls})`
          pen.beginPath()
          pen.moveTo(x, y)
          pen.lineTo(x + falls * 0.9, y - falls * 6)
          pen.stroke()
        }
      },
      sound() {
        const buffer = audio.createBuffer(1, audio.sampleRate, audio.sampleRate)
        buffer.copyToChannel(
          Float32Array.from({ length: buffer.length }, () => (Math.random() - 0.5) * 0.25),
          0,
        )
        const noise = new AudioBufferSourceNode(audio, { buffer, loop: true })
        noise.connect(new BiquadFilterNode(audio, { type: 'lowpass', frequency: 2400 })).connect(microphone)
        noise.start()
      },
    },
  }

  const { paint, sound } = films[film]
  paint(0)
  await audio.resume()
  const stream = new MediaStream([...canvas.captureStream(24).getTracks(), ...microphone.stream.getTracks()])
  const recorder = new MediaRecorder(stream, {
    mimeType: 'video/webm;codecs=vp8,opus',
    videoBitsPerSecond: bitsPerSecond,
    audioBitsPerSecond: 24_000,
  })
  /** @type {Promise<Blob>} */
  const recording = new Promise((resolve) => recorder.addEventListener('dataavailable', ({ data }) => resolve(data)))
  recorder.start()
  sound()
  const startMs = performance.now()
  for (let progress = 0; progress < 1; progress = (performance.now() - startMs) / 1000 / seconds) {
    paint(progress)
    await new Promise(requestAnimationFrame)
  }
  recorder.stop()
  const bytes = new Uint8Array(await (await recording).arrayBuffer())
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}

/** @type {Parameters<typeof record>[0][]} */
const FILMS = [
  { film: 'opening', seconds: 4, bitsPerSecond: 3_000_000 },
  { film: 'rain', seconds: 2, bitsPerSecond: 450_000 },
]

const rasterizer = await openRasterizer()
try {
  for (const [name, { width, height, drawing }] of Object.entries({ ...PICTURES, ...CAT_PICTURES, ...SCENES })) {
    const svg = svgDocument({ x: -width / 2, y: -height / 2, width, height }, drawing)
    writeFileSync(new URL(`${name}.webp`, MEDIA_FOLDER), await rasterizer.toWebP(svg, 1, QUALITY))
  }
} finally {
  await rasterizer.close()
}

const browser = await chromium.launch(launchOptions())
try {
  const page = await browser.newPage()
  for (const job of FILMS) {
    writeFileSync(new URL(`${job.film}.webm`, MEDIA_FOLDER), await page.evaluate(record, job), 'base64')
  }
} finally {
  await browser.close()
}
