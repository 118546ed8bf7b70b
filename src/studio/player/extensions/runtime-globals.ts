import { isRecord, type UnknownRecord } from '@engine/base/records'
import * as React from 'react'
import * as JsxRuntime from 'react/jsx-runtime'
import * as ReactDOM from 'react-dom'
import * as Sdk from '../../../sdk/sdk'

/** React's production build has no `jsxDEV`, which an extension compiled in development mode calls for every element. */
const JsxDevRuntime = {
  Fragment: JsxRuntime.Fragment,
  jsxDEV: (type: React.ElementType, props: unknown, key?: React.Key, hasStaticChildren?: boolean) =>
    (hasStaticChildren ? JsxRuntime.jsxs : JsxRuntime.jsx)(type, props, key),
}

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
