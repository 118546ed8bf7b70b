/*
 * Draws the toolbar of the running game from a table of buttons. Each entry names the setting that
 * can hide it and a function that receives the engine context on a click. The view itself keeps
 * just the hovered key, while skip and auto modes are read from the dialogue and shown as badges.
 * A wrapper reads the settings, once for the whole bar and once for each button.
 */
import {
  type EngineSDKContext,
  INTERNAL_SYSTEM_SLOT,
  type InternalSystemSlot,
  KEEPS_INPUT_ATTRIBUTE,
  useExtensionContext,
} from '@qev-studio/sdk'
import { type ReactNode, useState } from 'react'
import { type QuickSaveWording, quickLoad, quickSave } from '../save-screen/quick-save'
import { openSystemSlot } from '../system-slots'
import { PressButton } from './screen-chrome/buttons'
import { useMounted } from './screen-chrome/use-motion'
import css from './toolbar-view.css?inline'

const WORDING: QuickSaveWording = { logPrefix: '[toolbar]', saved: '已快速存档', nothingToLoad: '没有可读取的快速存档' }

/**
 * `key` also links a button to its badge and to the hover state, so it must be unique in the
 * table.
 */
interface ToolbarButton {
  key: string
  label: string
  /** The class does not declare it, but a project may have stored false under it. */
  setting: string
  run(context: EngineSDKContext): void
}

/**
 * Works in two steps: the slot and payload are fixed when the table is built, and the context
 * arrives with the click. History and settings pass no payload.
 */
const opening = (slot: InternalSystemSlot, payload?: object) => (context: EngineSDKContext) =>
  openSystemSlot(context, { slot, payload, modal: true })

/**
 * `run` returns nothing that a caller could wait for, so a rejection has to be caught here.
 */
function hideBox({ dialogue }: EngineSDKContext): void {
  dialogue.hideBox().catch((error: unknown) => console.error('[toolbar] hideBox failed', error))
}

const { Save, Load, History, Settings } = INTERNAL_SYSTEM_SLOT
/**
 * The order here is the order on the bar.
 */
const SHELL_TOOLBAR_BUTTONS: readonly ToolbarButton[] = [
  { key: 'skip', label: '跳过', setting: 'showSkip', run: ({ dialogue }) => dialogue.toggleSkipMode() },
  { key: 'auto', label: '自动', setting: 'showAuto', run: ({ dialogue }) => dialogue.toggleAutoMode() },
  { key: 'save', label: '存档', setting: 'showSave', run: opening(Save, { mode: 'save' }) },
  { key: 'load', label: '读档', setting: 'showLoad', run: opening(Load, { mode: 'load', source: 'game' }) },
  { key: 'quickSave', label: '快存', setting: 'showQuickSave', run: ({ archive }) => quickSave(archive, WORDING) },
  { key: 'quickLoad', label: '快读', setting: 'showQuickLoad', run: ({ archive }) => quickLoad(archive, WORDING) },
  { key: 'history', label: '历史', setting: 'showHistory', run: opening(History) },
  { key: 'settings', label: '设置', setting: 'showSettings', run: opening(Settings) },
  { key: 'hide', label: '隐藏', setting: 'showHide', run: hideBox },
]

export function ToolbarView() {
  const context = useExtensionContext()
  const mounted = useMounted()
  const [hoveredKey, setHoveredKey] = useState<string>()
  // The names must match keys of the table. A button without an entry gets undefined, and so has
  // no badge and counts as inactive. Both hooks run on every drawing, whether or not their buttons
  // are switched on.
  const badges: Record<string, string | undefined> = {
    skip: context.dialogue.useSkipMode() ? 'SKIP' : undefined,
    auto: context.dialogue.useAutoMode() ? 'AUTO' : undefined,
  }

  // Switching `showToolbar` off removes the bar but leaves this component mounted, so its state
  // and hooks carry on.
  return (
    <WhileSwitchedOn setting="showToolbar">
      <div className="qev-shell qev-toolbar">
        <style>{css}</style>
        <div className="qev-toolbar-bar" data-shown={mounted} {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}>
          {SHELL_TOOLBAR_BUTTONS.map(({ key, label, setting, run }) => (
            <WhileSwitchedOn key={key} setting={setting}>
              <ToolbarViewButton
                isHover={hoveredKey === key}
                activeBadge={badges[key]}
                onMouseEnter={() => setHoveredKey(key)}
                onMouseLeave={() => setHoveredKey(undefined)}
                onClick={() => run(context)}
              >
                {label}
              </ToolbarViewButton>
            </WhileSwitchedOn>
          ))}
        </div>
      </div>
    </WhileSwitchedOn>
  )
}

/** A setting without a value counts as on. */
function WhileSwitchedOn({ setting, children }: { setting: string; children: ReactNode }) {
  // Reading the setting in a component of its own keeps the hook out of the loop over the buttons,
  // where the number of hook calls would depend on the table.
  const [isOn] = useExtensionContext().settings.useValue(setting)
  // Null counts as having no value. A stored false, 0 or empty string hides the children.
  return (isOn ?? true) ? children : null
}

interface ToolbarViewButtonProps {
  isHover: boolean
  /**
   * One value drives both the active look and the text: undefined means that the mode is off.
   */
  activeBadge: string | undefined
  onMouseEnter(): void
  onMouseLeave(): void
  onClick(): void
  children: ReactNode
}

/**
 * Preventing the default of the mouse press stops the focus change but not the click, so `onClick`
 * still runs.
 */
function ToolbarViewButton({ isHover, activeBadge, children, ...handlers }: ToolbarViewButtonProps) {
  return (
    <PressButton
      className="qev-toolbar-button qev-anim"
      data-hover={isHover}
      data-active={activeBadge !== undefined}
      // A clicked button must not take the focus, or Space would press it again instead of advancing the story.
      onMouseDown={(event) => event.preventDefault()}
      {...handlers}
    >
      {children}
      {activeBadge && <span className="qev-toolbar-badge">{activeBadge}</span>}
    </PressButton>
  )
}
