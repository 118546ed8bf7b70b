import { createContext, createElement, type ReactNode, useContext } from 'react'
import type { EngineSDKContext } from './api/context'

const ExtensionContext = createContext<EngineSDKContext | null>(null)

/** The host puts this around every extension screen. */
export function ExtensionContextProvider({ value, children }: { value: EngineSDKContext; children?: ReactNode }) {
  return createElement(ExtensionContext.Provider, { value }, children)
}

/** Returns the context of the screen that the calling component is part of. */
export function useExtensionContext(): EngineSDKContext {
  const context = useContext(ExtensionContext)
  if (!context) throw new Error('[sdk] useExtensionContext 只能在扩展界面内使用')
  return context
}

/** The element into which a screen may draw an inspector panel. The studio has one; the player has none. */
export const ExtensionInspectorTargetContext = createContext<HTMLElement | null>(null)

export function ExtensionInspectorHostProvider(props: { target?: HTMLElement | null; children?: ReactNode }) {
  return createElement(ExtensionInspectorTargetContext.Provider, { value: props.target ?? null }, props.children)
}
