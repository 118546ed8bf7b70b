type WebGLContext = WebGLRenderingContext | WebGL2RenderingContext

/** Chromium's stand-ins for graphics hardware. */
const SOFTWARE = /SwiftShader|Basic Render/

/** Tells the style sheets that the browser draws without graphics hardware. */
export function markSoftwareDrawing(gl: WebGLContext): void {
  const names = gl.getExtension('WEBGL_debug_renderer_info')
  const renderer = String(names && gl.getParameter(names.UNMASKED_RENDERER_WEBGL))
  if (SOFTWARE.test(renderer)) document.documentElement.setAttribute('data-qev-software-drawing', '')
}
