const COLOR_KEY = /color|fill|background|border|shadow|accent|surface|overlay|gradient/i

/** Whether texts under a key of a style, or of an element's props, hold colours. */
export function isColorKey(key: string): boolean {
  return COLOR_KEY.test(key)
}
