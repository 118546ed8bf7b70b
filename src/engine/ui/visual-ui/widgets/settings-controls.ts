// The controls of settings pages travel as one file: a title has none, and whoever needs one needs most.
export { VisualUIInput } from './input/input'
export { VisualUISelect } from './select/select'
export { VisualUISlider } from './slider/slider'
export { VisualUITabs } from './tabs/tabs'
export { VisualUICheckbox } from './toggle/checkbox'
export { VisualUISwitch } from './toggle/switch'
