// `npm run extension -- FOLDER PROJECT`: builds the package in FOLDER into the project, and adds it to its listing.
import { resolve } from 'node:path'
import { addToProject } from './extensions/add-to-project.mjs'

// npm runs scripts in the package's folder; the user meant the one they stand in.
const [folder, project] = process.argv.slice(2).map((path) => resolve(process.env.INIT_CWD ?? '.', path))
if (!folder || !project) {
  console.error('Usage: npm run extension -- FOLDER PROJECT')
  process.exit(1)
}
try {
  console.log(`Built and listed ${await addToProject(folder, project)}`)
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  process.exitCode = 1
}
