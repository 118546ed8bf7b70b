/** The only importer of the animation library. */
export { cubicBezier, eases, irregular, linear, steps } from 'animejs'
