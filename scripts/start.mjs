// `npm start [-- FOLDER]`: builds the player and serves it with a project folder, by default the sample game. HOST_NAME
// is one more name that leads to this machine.
import { build } from 'vite'
import { projectFromArguments } from './project-folder.mjs'
import { servePlayer } from './serve-player.mjs'

/** The browser keeps saves by port, so it stays the same from one start to the next. */
const PORT = Number(process.env.PORT ?? 4173)

const project = projectFromArguments()
console.log('Building the player…')
await build({ logLevel: 'warn' })
const { url } = await servePlayer(project, { port: PORT, hostName: process.env.HOST_NAME })
console.log(`\nPlaying ${project}\nOpen ${url}  (Ctrl+C stops)`)
