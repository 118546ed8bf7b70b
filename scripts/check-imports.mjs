// Holds the code against import-rules.mjs, and finds exports that nothing uses; part of `npm run lint`.
import { readdirSync, readFileSync } from 'node:fs'
import { posix, sep } from 'node:path'
import { importViolations } from './import-rules.mjs'
import { unusedExports } from './unused-exports.mjs'

const PRODUCT = ['src', 'extensions']
const USERS = ['scripts', 'tests', 'bench']

const inFolders = [...PRODUCT, ...USERS].flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => posix.join(folder, ...file.split(sep))),
)
const sources = new Map(
  [...inFolders, ...readdirSync('.')]
    .filter((file) => /\.(tsx?|mjs)$/.test(file))
    .map((file) => [file, readFileSync(file, 'utf8')]),
)
const problems = [
  ...[...sources]
    .filter(([file]) => PRODUCT.some((folder) => file.startsWith(`${folder}/`)))
    .flatMap(([file, source]) => importViolations(file, source)),
  ...unusedExports(sources),
]

for (const problem of problems) console.error(problem)
if (problems.length > 0) process.exitCode = 1
