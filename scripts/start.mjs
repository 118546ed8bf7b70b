// `npm start [-- FOLDER]`: builds the player and serves it with a project folder, by default the sample game.
import { statSync } from 'node:fs'
import { resolve } from 'node:path'
import { build } from 'vite'
import { SAMPLE_PROJECT } from './project-folder.mjs'
import { servePlayer } from './serve-player.mjs'

/** The browser keeps saves by port, so it stays the same from one start to the next. */
const PORT = Number(process.env.PORT ?? 4173)

// npm runs scripts in the package's folder; the user meant the one they stand in.
const project = resolve(process.env.INIT_CWD ?? '.', process.argv[2] ?? SAMPLE_PROJECT)
if (!statSync(project, { throwIfNoEntry: false })?.isDirectory()) {
  console.error(`There is no folder ${project}`)
  process.exit(1)
}

await build({ logLevel: 'warn' })
const { url } = await servePlayer(project, { port: PORT })
console.log(`\nPlaying ${project}\nOpen ${url}  (Ctrl+C stops)`)
