import { Picture } from '../controls'

interface Props {
  isOn: boolean
  onUrl: string | undefined
  offUrl: string | undefined
  fadeMs: number
}

/** Two pictures that cross-fade. Without one for "off", the other stays. */
export function StatePictures({ isOn, onUrl, offUrl, fadeMs }: Props) {
  const shown = (isShown: boolean) => ({ opacity: isShown ? 1 : 0, transition: `opacity ${fadeMs}ms ease` })
  return (
    <>
      <Picture src={offUrl} style={shown(!isOn)} />
      <Picture src={onUrl} style={shown(isOn || !offUrl)} />
    </>
  )
}
