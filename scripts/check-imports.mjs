// Holds the product's code against import-rules.mjs; part of `npm run lint`.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { posix, sep } from 'node:path'
import { importViolations } from './import-rules.mjs'

const violations = ['src', 'extensions']
  .filter((folder) => existsSync(folder))
  .flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => posix.join(folder, ...file.split(sep))),
  )
  .filter((file) => /\.tsx?$/.test(file))
  .flatMap((file) => importViolations(file, readFileSync(file, 'utf8')))

for (const violation of violations) console.error(violation)
if (violations.length > 0) process.exitCode = 1
