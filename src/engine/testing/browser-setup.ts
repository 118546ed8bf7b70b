// An earlier test file may have set the page's language, by which the browser chooses its default font.
for (const name of ['lang', 'dir']) document.documentElement.removeAttribute(name)
