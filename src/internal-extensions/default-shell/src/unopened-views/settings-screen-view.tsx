/*
 * Draws the settings screen, where a change goes straight to its setter with no step to confirm
 * it. The screen itself handles closing, the late blur and the reset button, and lays out sections
 * of rows. A row reads one value through a hook, turns it into something its control can show, and
 * hands the control a setter. The close button, Escape and a right click all lead to the same
 * close request, which fades the screen before hiding it.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import type { ReactNode } from 'react'
import { resetSettings } from '../settings-screen/reset-settings'
import { clampToRange, SegmentedControl, SettingsSlider, ToggleSwitch } from './controls'
import { CloseButton, PillButton } from './screen-chrome/buttons'
import { Entrance, ScreenHeader, ScreenOverlay } from './screen-chrome/screen'
import { hiddenAt, useClosePhase, useElapsed } from './screen-chrome/use-motion'
import css from './settings-screen-view.css?inline'
import { normalizeTextSpeedValue } from './text-speed'

export const SETTINGS_SCREEN_ID = 'settings-screen'

/** The blur is costly to paint, and would hold up the first frames of the fade. */
const BLUR_DELAY_MS = 100

/**
 * These values are what the control hands to the setter of `skipMode`, so renaming one changes
 * what is stored.
 */
const SKIP_MODES = [
  { value: 'read', label: '只跳已读' },
  { value: 'all', label: '全部跳过' },
] as const
const WINDOW_MODES = [
  { value: 'windowed', label: '窗口' },
  { value: 'fullscreen', label: '全屏' },
] as const

/** Each row reads its own setting, so dragging a slider draws that row alone. */
export function SettingsScreenView() {
  const context = useExtensionContext()
  // The default delay is used, which is as long as the fade-out of ScreenOverlay, so the screen is
  // hidden when the fade is over.
  const { phase, requestClose } = useClosePhase(context, SETTINGS_SCREEN_ID)
  const isBlurred = useElapsed(BLUR_DELAY_MS)
  // Null or no value counts as allowed. Another falsy value, such as a stored false, takes the
  // reset button away.
  const allowReset = Boolean(context.settings.get('allowReset') ?? true)

  // Entrance delays count from mounting, not from the end of the entrance before. The volume rows
  // start at 120, 155, 190 and 225 ms, so the second heading, at 200 ms, overlaps them.
  return (
    <ScreenOverlay css={css} className={isBlurred ? 'qev-screen-blur' : ''} phase={phase} onRequestClose={requestClose}>
      <ScreenHeader
        eyebrow="Preferences"
        title="设置"
        rightSlot={
          <>
            {allowReset && <PillButton onClick={() => resetSettings(context.config)}>恢复默认</PillButton>}
            <CloseButton onClick={requestClose} />
          </>
        }
      />
      <div className="qev-screen-scroll qev-shell-scrollbar">
        <div className="qev-screen-column qev-settings">
          <SettingsSection title="音量" delay={80}>
            <VolumeRow label="主音量" option="masterVolume" delay={120} />
            <VolumeRow label="背景音乐" option="bgmVolume" delay={155} />
            <VolumeRow label="音效" option="seVolume" delay={190} />
            <VolumeRow label="语音" option="voiceVolume" delay={225} />
          </SettingsSection>
          <SettingsSection title="文本与播放" delay={200}>
            <TextSpeedRow label="文本速度" option="textSpeed" delay={235} />
            <TextSpeedRow label="自动播放速度" option="autoModeTextSpeed" delay={270} />
            <SkipModeRow label="跳过模式" delay={305} />
            <StopVoiceRow label="切换对话停止上句语音" delay={340} />
          </SettingsSection>
          {context.game.window.canFullscreen() && (
            <SettingsSection title="显示" delay={280}>
              <WindowModeRow label="屏幕模式" delay={315} />
            </SettingsSection>
          )}
        </div>
      </div>
    </ScreenOverlay>
  )
}

/**
 * The line beside the title starts 60 ms after it, at 140 ms for a delay of 80. The delay does not
 * reach the children, so a row has to bring its own.
 */
function SettingsSection({ title, delay, children }: { title: string; delay: number; children: ReactNode }) {
  return (
    <section>
      <div className="qev-settings-heading">
        <Entrance hidden={hiddenAt('translateX(-16px)')} delay={delay}>
          <h3>{title}</h3>
        </Entrance>
        <Entrance className="qev-settings-rule" hidden={hiddenAt('scaleX(0)')} delay={delay + 60} />
      </div>
      {children}
    </section>
  )
}

interface RowProps {
  label: string
  /** Of the row's entrance, in milliseconds. */
  delay: number
}

/**
 * The common frame of a row: the label, then the control, entering as one box.
 */
function SettingsRow({ label, delay, children }: RowProps & { children: ReactNode }) {
  return (
    <Entrance className="qev-settings-row" hidden={hiddenAt('translateY(12px) scale(0.98)')} delay={delay}>
      <span className="qev-settings-label">{label}</span>
      {children}
    </Entrance>
  )
}

/**
 * Clamping affects what is shown and writes nothing back, so an out-of-range stored value stays
 * until the player moves the slider. Rounding touches the number alone: at 49.6 the text reads 50
 * while the slider gets 49.6.
 */
function SliderRow({ value, onChange, ...row }: RowProps & { value: number; onChange(value: number): void }) {
  const clamped = clampToRange(value, 0, 100)
  return (
    <SettingsRow {...row}>
      <SettingsSlider value={clamped} min={0} max={100} onChange={onChange} />
      <span className="qev-settings-number">{Math.round(clamped)}</span>
    </SettingsRow>
  )
}

/**
 * A volume that was never set shows as 100.
 */
function VolumeRow({ option, ...row }: RowProps & { option: `${'master' | 'bgm' | 'se' | 'voice'}Volume` }) {
  const [volume, setVolume] = useExtensionContext().config.useValue(option)
  return <SliderRow {...row} value={volume ?? 100} onChange={setVolume} />
}

/**
 * The value is normalized both ways. On reading, a missing or unusable speed shows as 50. On
 * writing, 62.4 from the slider is stored as 62.
 */
function TextSpeedRow({ option, ...row }: RowProps & { option: 'textSpeed' | 'autoModeTextSpeed' }) {
  const [speed, setSpeed] = useExtensionContext().config.useValue(option)
  return (
    <SliderRow
      {...row}
      value={normalizeTextSpeedValue(speed)}
      onChange={(value) => setSpeed(normalizeTextSpeedValue(value))}
    />
  )
}

/**
 * Without a stored mode the row shows `read`, but does not store it until the player chooses.
 */
function SkipModeRow(row: RowProps) {
  const [mode, setMode] = useExtensionContext().config.useValue('skipMode')
  return (
    <SettingsRow {...row}>
      <SegmentedControl options={SKIP_MODES} value={mode ?? 'read'} onChange={setMode} />
    </SettingsRow>
  )
}

function StopVoiceRow(row: RowProps) {
  const [stopsVoice, setStopsVoice] = useExtensionContext().config.useValue('stopVoiceOnNextDialogue')
  return (
    <SettingsRow {...row}>
      <ToggleSwitch label={row.label} checked={Boolean(stopsVoice)} onChange={setStopsVoice} />
    </SettingsRow>
  )
}

/**
 * The state comes from the game window and not from the config. The control works with two named
 * values, so the boolean is translated on the way in and back on the way out.
 */
function WindowModeRow(row: RowProps) {
  const [fullscreen, setFullscreen] = useExtensionContext().game.window.useFullscreen()
  return (
    <SettingsRow {...row}>
      <SegmentedControl
        options={WINDOW_MODES}
        value={fullscreen ? 'fullscreen' : 'windowed'}
        onChange={(mode) => setFullscreen(mode === 'fullscreen')}
      />
    </SettingsRow>
  )
}
