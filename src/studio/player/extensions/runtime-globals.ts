import { isRecord, type UnknownRecord } from '@engine/base/records'
import * as React from 'react'
import * as JsxDevRuntime from 'react/jsx-dev-runtime'
import * as JsxRuntime from 'react/jsx-runtime'
import * as ReactDOM from 'react-dom'
import * as Sdk from '../../../sdk/sdk'

/** Extensions' imports are bound to this object, so that they share the player's one copy of each module. */
export function installRuntimeGlobals() {
  installProcessGlobal()
  const runtime = { React, ReactDOM, JsxRuntime, JsxDevRuntime, Sdk }
  Object.assign(globalThis, { __qevRuntime: runtime })
  return runtime
}

/** Libraries bundled into an extension read `process` as if they ran under Node. What a host has put there stays. */
function installProcessGlobal(): void {
  const existing: unknown = Reflect.get(globalThis, 'process')
  const process = isRecord(existing) ? existing : {}
  fillMissing(process, {
    env: {},
    platform: 'browser',
    browser: true,
    version: '',
    versions: {},
    argv: [],
    cwd: () => '/',
    nextTick: (callback: (...args: unknown[]) => void, ...args: unknown[]) => queueMicrotask(() => callback(...args)),
  })
  if (isRecord(process.env)) fillMissing(process.env, { NODE_ENV: 'production' })
  if (process !== existing) Object.assign(globalThis, { process })
}

function fillMissing(target: UnknownRecord, members: UnknownRecord): void {
  for (const [name, member] of Object.entries(members)) target[name] ??= member
}
