// A program for a test to kill: it rewrites one file for ever, with all "a" and all "b" in turn.
import * as fs from 'node:fs/promises'
import * as path from 'node:path'
import { writeRecordFile } from '../application/datastore/record-files'
import { DesktopFsAdapter } from '../application/host/desktop-fs-adapter'

const [baseDir = '', fileName = '', length] = process.argv.slice(2)
const fileSystem = new DesktopFsAdapter({ baseDir }, { fs, path })

for (;;) {
  for (const letter of 'ab') {
    await writeRecordFile(fileSystem, fileName, letter.repeat(Number(length)))
    process.stdout.write(letter)
  }
}
