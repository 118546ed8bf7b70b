/** How the pages of a selected-shell theme sit over the scene art. */
export interface ShellComponentAppearance {
  /** "scene" puts the navigation at the side and aligns text left; "axis" centres both. */
  readonly composition: 'scene' | 'axis'
  readonly treatment: 'original' | 'vivid' | 'electric'
  /** The CSS background that masks paint over the scene on system pages. */
  readonly sceneWash: string
  /** The same on the title page. */
  readonly titleWash: string
  /** The fill of selected entries. */
  readonly selection: string
  readonly selectionText: string
  /** The outline of cards and layouts. */
  readonly frame: string
  /** The outline of dialogue and name glyphs. */
  readonly glyphEdge: string
  readonly glyphFill: string
}

export type SelectedShellThemeId = 'scene-original' | 'axis-original' | 'scene-vivid' | 'scene-electric'

export const SELECTED_SHELL_THEME_DESIGNS: Readonly<Record<SelectedShellThemeId, ShellComponentAppearance>> = {
  'scene-original': {
    composition: 'scene',
    treatment: 'original',
    sceneWash: 'linear-gradient(90deg, #e8f0efee 0%, #e8f0efee 32%, #e8f0ef66 75%, #e8f0ef22)',
    titleWash: 'linear-gradient(90deg, #e4edebb8, #e4edeb15 52%, transparent 70%)',
    selection: '#244f58',
    selectionText: '#eff5f2',
    frame: '#405f634a',
    glyphEdge: '#293f4a',
    glyphFill: '#fffdf4',
  },
  'axis-original': {
    composition: 'axis',
    treatment: 'original',
    sceneWash: '#191e20',
    titleWash: 'linear-gradient(0deg, #191e20 0%, #191e204d 60%, #191e2066)',
    selection: '#d1e2db',
    selectionText: '#191e20',
    frame: '#d1e2db',
    glyphEdge: '#293f4a',
    glyphFill: '#fffdf4',
  },
  'scene-vivid': {
    composition: 'scene',
    treatment: 'vivid',
    sceneWash: 'linear-gradient(100deg, #edf8fc 15%, #edf8fcf0 49%, #d3f2e6a8 83%, #d3f2e67a)',
    titleWash: 'linear-gradient(90deg, #edf8fce8, #edf8fc80 38%, #edf8fc00 74%)',
    selection: '#348ac8',
    selectionText: '#203e52',
    frame: '#ebcd73',
    glyphEdge: '#293f4a',
    glyphFill: '#fffdf4',
  },
  'scene-electric': {
    composition: 'scene',
    treatment: 'electric',
    sceneWash: 'linear-gradient(90deg, #f8f9fb 16%, #f8f9fbf5 36%, #f8f9fb9e 76%, #f8f9fb70)',
    titleWash: 'linear-gradient(90deg, #f8f9fbf0, #f8f9fb9c 32%, #f8f9fb00 68%)',
    selection: '#1648ff',
    selectionText: '#ffffff',
    frame: '#1648ff',
    glyphEdge: '#202127',
    glyphFill: '#ffffff',
  },
}
