import { useState } from 'react'
import {
  type VisualUITemplateMotionEntry,
  type VisualUITemplateMotionState,
  visualUITemplateExitMs,
} from './template-motion'

/**
 * How long the matching template elements need to leave; 0 while their owner is wanted. It is measured once, in the
 * render that stops wanting the owner, while the registry still describes what is on screen.
 */
export function useTemplateExitMs(
  desired: boolean,
  motion: VisualUITemplateMotionState | undefined,
  matches: (entry: VisualUITemplateMotionEntry) => boolean,
): number {
  const [measured, setMeasured] = useState({ desired, exitMs: 0 })
  if (measured.desired === desired) return measured.exitMs
  const exitMs = desired ? 0 : visualUITemplateExitMs(motion, matches)
  setMeasured({ desired, exitMs })
  return exitMs
}
