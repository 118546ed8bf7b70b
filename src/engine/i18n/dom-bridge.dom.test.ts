/*
 * Runs the DOM bridge on small pages with a fake translator whose answers reveal what it was
 * given. Installing the bridge translates the page at once, while later edits are picked up by a
 * mutation observer, so tests wait for settle before they look. The page is emptied after each
 * test.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { installStudioI18nDomBridge } from './dom-bridge'

afterEach(() => {
  document.body.innerHTML = ''
  document.title = ''
})

/** Translates into any language by naming it, and into a Chinese one without losing the Chinese. */
function openPage(html: string, first = 'en') {
  // Must precede the installation, whose first pass covers what is already on the page.
  document.body.innerHTML = html
  let language = first
  const seen: string[] = []
  const bridge = installStudioI18nDomBridge({
    root: document,
    translate(text) {
      seen.push(text)
      if (language === 'zh') return text
      // 关闭 becomes "en2", the language and the length. The "tw" answer still contains Chinese, so
      // a bridge that translated its own output would show 关闭繁繁.
      return language === 'tw' ? `${text}繁` : `${language}${text.length}`
    },
  })
  // An observer left running would also translate the pages of later tests.
  onTestFinished(() => bridge.dispose())
  return {
    bridge,
    seen,
    html: () => document.body.innerHTML,
    /** Lets the observer see what has changed. */
    settle: () => new Promise((resolve) => setTimeout(resolve)),
    change(next: string) {
      language = next
      bridge.refresh()
    },
  }
}

// Surrounding space is kept, including the ideographic one. The mark 、 and katakana lie outside
// the range that counts as Chinese. Inside a screen of the game, "on" brings back translation for
// the text but not for the title.
test.each([
  ['<p>\n  关闭 \u3000</p>', '<p>\n  en2 \u3000</p>'],
  ['<p>ok、カナ</p>', '<p>ok、カナ</p>'],
  ['<img alt="图片" title="标题" data-name="名字">', '<img alt="en2" title="en2" data-name="名字">'],
  [
    '<div data-visual-ui-root="" title="界面"><p>界面</p></div>',
    '<div data-visual-ui-root="" title="界面"><p>界面</p></div>',
  ],
  ['<p data-studio-user-content="">台词</p>', '<p data-studio-user-content="" dir="auto">台词</p>'],
  ['<p data-studio-user-content="" dir="rtl">台词</p>', '<p data-studio-user-content="" dir="rtl">台词</p>'],
  [
    '<div data-visual-ui-root=""><p data-studio-i18n="on" title="界面">界面</p></div>',
    '<div data-visual-ui-root=""><p data-studio-i18n="on" title="界面">en2</p></div>',
  ],
  ['<p data-studio-i18n="off" title="界面">界面</p>', '<p data-studio-i18n="off" title="界面">界面</p>'],
  [
    '<img data-studio-user-content-alt="" alt="图片" title="标题">',
    '<img data-studio-user-content-alt="" alt="图片" title="en2">',
  ],
  ['<pre>代码</pre><p contenteditable="">稿</p>', '<pre>代码</pre><p contenteditable="">稿</p>'],
  ['<p contenteditable="false">稿</p>', '<p contenteditable="false">en1</p>'],
])('%s becomes %s', (given, expected) => expect(openPage(given).html()).toBe(expected))

test('what the page adds or changes is translated, and what it takes back is forgotten', async () => {
  const { html, settle, bridge } = openPage('<p>关闭</p>')
  const paragraph = document.querySelector('p')
  const text = paragraph?.firstChild
  paragraph?.setAttribute('title', '提示')
  document.body.append(Object.assign(document.createElement('b'), { innerHTML: '<i>新的文字</i>' }))
  await settle()
  expect(html()).toBe('<p title="en2">en2</p><b><i>en4</i></b>')
  // The node now differs from the "en2" written there, so 保存吗 is taken as a new source.
  if (text) text.nodeValue = '保存吗'
  await settle()
  expect(text?.nodeValue).toBe('en3')
  if (text) text.nodeValue = 'Done'
  await settle()
  bridge.refresh()
  expect(text?.nodeValue).toBe('Done')
})

test('another language is rendered from the first Chinese, which comes back at the end', async () => {
  const { html, settle, change, seen } = openPage('<p title="提示">关闭</p>', 'tw')
  await settle()
  // Repeats the same language: the text must come from the remembered 关闭 and not gain a second 繁.
  change('tw')
  expect(html()).toBe('<p title="提示繁">关闭繁</p>')
  change('en')
  expect(html()).toBe('<p title="en2">en2</p>')
  change('zh')
  expect(html()).toBe('<p title="提示">关闭</p>')
  expect(new Set(seen)).toEqual(new Set(['提示', '关闭']))
})

test('a wide gap inside a text does not freeze the page', () => {
  const { bridge, seen } = openPage('<p></p>')
  const text = `\n 左${' '.repeat(200_000)}右 `
  document.querySelector('p')?.append(text)
  const startMs = performance.now()
  bridge.refresh()
  // It takes some milliseconds. A search that starts anew at every space would need half a minute.
  expect(performance.now() - startMs).toBeLessThan(10_000)
  // The observer has not run yet, since nothing was awaited, so the single entry comes from
  // refresh. It is the trimmed text with its inner gap intact.
  expect(seen).toEqual([text.trim()])
})

test('a disposed bridge leaves the page as it is', async () => {
  const { html, settle, bridge } = openPage('<p>关闭</p>')
  // Disposing stops the watching but restores nothing: "en2" stays, and the text added later
  // remains Chinese.
  bridge.dispose()
  document.body.append('新的')
  await settle()
  expect(html()).toBe('<p>en2</p>新的')
})
