// The Cubism Core is a script that each project brings. It registers a global, so a page keeps the first one it loads.

const SCRIPT_MARK = 'data-qev-live2d-cubism-core'

declare global {
  var Live2DCubismCore: { Model?: { prototype?: { getRenderOrders?: unknown } } } | undefined
}

let loading: { address: string; done: Promise<void> } | undefined

/** Resolves once a Core is registered. A load that failed can be tried again. */
export async function ensureLive2DCubismCore(address: string | undefined): Promise<void> {
  if (globalThis.Live2DCubismCore) return
  if (!address?.trim()) throw new Error('当前工程没有配置 Live2D Cubism Core')
  if (loading && loading.address !== address) throw new Error('另一个 Live2D Cubism Core 正在加载')
  loading ??= {
    address,
    done: runScript(address).finally(() => {
      loading = undefined
    }),
  }
  return loading.done
}

export function supportsCubismR5Core(): boolean {
  return typeof globalThis.Live2DCubismCore?.Model?.prototype?.getRenderOrders === 'function'
}

function runScript(address: string): Promise<void> {
  const script = scriptElementFor(address)
  return new Promise((resolve, reject) => {
    const fail = (message: string) => {
      script.remove()
      reject(new Error(message))
    }
    script.addEventListener('load', () => {
      if (globalThis.Live2DCubismCore) resolve()
      else fail('Cubism Core 已加载，但没有注册 Live2DCubismCore')
    })
    script.addEventListener('error', () => fail('无法加载 Live2D Cubism Core'))
  })
}

function scriptElementFor(address: string): HTMLScriptElement {
  const script = Object.assign(document.createElement('script'), { src: address, async: true })
  const marked = document.querySelector<HTMLScriptElement>(`script[${SCRIPT_MARK}="true"]`)
  if (marked?.src === script.src) return marked
  marked?.remove()
  script.setAttribute(SCRIPT_MARK, 'true')
  return document.head.appendChild(script)
}
