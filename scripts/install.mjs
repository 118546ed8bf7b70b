// Installs what is missing before `npm start` and `npm test`. Runs on a bare checkout, so it imports no package.
import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { findChromium } from './chromium.mjs'

const INSTALLED_LOCK = 'node_modules/.installed-lock'
const CJK_FONTS = '/usr/share/doc/fonts-noto-cjk'

/** @param {string} command */
const run = (command) => execSync(command, { stdio: 'inherit' })

function installPackages() {
  const lock = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
  if (existsSync(INSTALLED_LOCK) && readFileSync(INSTALLED_LOCK, 'utf8') === lock) return
  run('npm ci --include=dev')
  writeFileSync(INSTALLED_LOCK, lock)
}

function installBrowser() {
  const canInstall = process.getuid?.() === 0 && existsSync('/etc/debian_version')
  const missing = [!findChromium() && 'chromium', !existsSync(CJK_FONTS) && 'fonts-noto-cjk'].filter(Boolean)
  if (canInstall && missing.length > 0) {
    run(`apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -qq -y ${missing.join(' ')}`)
  }
  if (findChromium()) return
  console.error('The tests need Chromium or Chrome: install one on PATH, or name it in CHROMIUM_PATH.')
  process.exit(1)
}

installPackages()
if (process.argv.includes('--browser')) installBrowser()
