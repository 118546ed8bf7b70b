/*
 * Draws the title menu and carries out the item that the player clicks. The items come from a
 * fixed table, which the stored settings can relabel and from which they can drop the gallery.
 * Starting closes this screen, loading, the gallery and the settings open another screen over it,
 * and exiting ends the game after a delay. Starting and exiting both turn `shown` off first, so
 * the style sheet can play the way out.
 */
import { INTERNAL_SYSTEM_SLOT, type SettingsAPI, useExtensionContext } from '@qev-studio/sdk'
import { useState } from 'react'
import { openSystemSlot } from '../system-slots'
import { PressButton } from './screen-chrome/buttons'
import { designTokens } from './screen-chrome/design-tokens'
import { twoDigits } from './screen-chrome/two-digits'
import { useClosePhase, useMounted } from './screen-chrome/use-motion'
import css from './title-screen-view.css?inline'

export const TITLE_SCREEN_ID = 'title-screen'

/**
 * An item's animation starts at 360 + index * 55 ms, so the first three start at 360, 415 and 470
 * ms.
 */
const FIRST_ITEM_DELAY_MS = 360
const ITEM_STAGGER_MS = 55

const TITLE_MENU_ITEMS = [
  { key: 'start', labelSetting: 'startLabel', defaultLabel: '开始游戏' },
  { key: 'load', labelSetting: 'loadLabel', defaultLabel: '读取存档' },
  { key: 'gallery', labelSetting: 'galleryLabel', defaultLabel: '鉴赏' },
  { key: 'settings', labelSetting: 'settingsLabel', defaultLabel: '设置' },
  { key: 'exit', labelSetting: 'exitLabel', defaultLabel: '退出' },
] as const
/**
 * Derived from the table, so a new item there also extends the keys that the menu action can
 * switch on.
 */
type TitleMenuKey = (typeof TITLE_MENU_ITEMS)[number]['key']

/** The class declares none of these settings, but a project may have stored them. */
function titleMenu(settings: SettingsAPI): { key: TitleMenuKey; label: string }[] {
  // Null or no value shows the gallery, and any other falsy value hides it.
  const showGallery = settings.get('showGallery') ?? true
  // Filtering comes before the items are numbered, so hiding the gallery leaves no gap: the
  // settings move from "04" to "03" and start one step earlier.
  return TITLE_MENU_ITEMS.filter(({ key }) => key !== 'gallery' || showGallery).map(
    ({ key, labelSetting, defaultLabel }) => {
      const stored = settings.get(labelSetting)
      // A label of blanks trims to an empty string, which is falsy, so it falls back to the
      // default just as a value that is not a string does.
      return { key, label: (typeof stored === 'string' && stored.trim()) || defaultLabel }
    },
  )
}

export function TitleScreenView() {
  const context = useExtensionContext()
  const mounted = useMounted()
  // The longer `durBase` replaces the default delay, and equals the wait before the game exits.
  const { phase, requestClose } = useClosePhase(context, TITLE_SCREEN_ID, designTokens.durBase)
  const [exiting, setExiting] = useState(false)
  const [hoveredKey, setHoveredKey] = useState<TitleMenuKey>()
  // The two ways out keep separate states, since exiting must not ask the engine to hide the
  // title.
  const leaving = exiting || phase === 'exit'
  // False on the first drawing as well, which gives the entrance a state to start from.
  const shown = mounted && !leaving

  function runTitleMenuAction(key: TitleMenuKey): void {
    const { Load, Gallery, Settings } = INTERNAL_SYSTEM_SLOT
    switch (key) {
      // Whoever opened the title waits for it to close, and then goes on with the story.
      case 'start':
        requestClose()
        break
      case 'load':
        openSystemSlot(context, { slot: Load, payload: { mode: 'load', source: 'title' }, modal: false })
        break
      case 'gallery':
        openSystemSlot(context, { slot: Gallery, modal: false })
        break
      case 'settings':
        openSystemSlot(context, { slot: Settings, modal: false })
        break
      case 'exit':
        setExiting(true)
        // Waits so that the drawing with `shown` off can be seen before the game ends.
        setTimeout(() => context.game.exit(), designTokens.durBase)
    }
  }

  return (
    <div className="qev-shell qev-title" data-shown={shown}>
      <style>{css}</style>
      <div className="qev-title-vignette" />
      <div className="qev-title-rule" />
      <div className="qev-title-engine">QEV · ENGINE</div>
      <div className="qev-title-credit">— Wistral Studio</div>
      <div className="qev-title-copyright">© 2026</div>
      <nav className="qev-title-menu" aria-label="主菜单">
        {titleMenu(context.settings).map(({ key, label }, index) => (
          <TitleMenuItem
            key={key}
            index={index}
            label={label}
            isHover={hoveredKey === key}
            isOtherHover={hoveredKey !== undefined && hoveredKey !== key}
            visible={shown}
            onMouseEnter={() => setHoveredKey(key)}
            onMouseLeave={() => setHoveredKey(undefined)}
            onClick={() => runTitleMenuAction(key)}
          />
        ))}
      </nav>
    </div>
  )
}

interface TitleMenuItemProps {
  index: number
  label: string
  isHover: boolean
  isOtherHover: boolean
  visible: boolean
  onMouseEnter(): void
  onMouseLeave(): void
  onClick(): void
}

/**
 * React writes these booleans out as "true" or "false", so a style sheet must match the value and
 * not the mere presence of the attribute.
 */
function TitleMenuItem({ index, label, isHover, isOtherHover, visible, ...handlers }: TitleMenuItemProps) {
  return (
    <PressButton
      className="qev-title-item qev-anim"
      style={{ animationDelay: `${FIRST_ITEM_DELAY_MS + index * ITEM_STAGGER_MS}ms` }}
      data-visible={visible}
      data-hover={isHover}
      data-dimmed={isOtherHover}
      {...handlers}
    >
      <span className="qev-title-item-number">{twoDigits(index + 1)}</span>
      <span className="qev-title-item-bar" />
      {label}
    </PressButton>
  )
}
