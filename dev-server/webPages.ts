/**
 * Builds the local server's static Chinese pages once, at module load, and keeps them as finished
 * HTML under their paths. Title and paragraphs go into the markup as they are, so their texts must
 * be valid HTML already.
 */
const page = (title: string, paragraphs: string[]) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark }
  body { max-width: 36rem; margin: 0 auto; padding: 2.5rem 1.25rem; font: 1rem/1.8 system-ui, sans-serif }
  h1 { font-size: 1.5rem; line-height: 1.3 }
</style>
<h1>${title}</h1>
${paragraphs.map((text) => `<p>${text}</p>`).join('\n')}
</html>
`

/**
 * Opens the privacy and terms pages; the other two word their notice themselves.
 */
const DEMO = '这是本地演示服务器的页面，不是运营方的正式文本。正式版本以应用内的文档和运营方网站为准。'

/** The operator's web pages that the app links to. */
export const WEB_PAGES: Record<string, string> = {
  '/app/privacy': page('Ranvik 隐私政策', [
    DEMO,
    '演示服务器只在这台电脑上运行。登录、轨迹和资料都保存在它的内存里，关闭后即清空，不会发送到别处。',
  ]),
  '/app/terms': page('Ranvik 用户协议', [
    DEMO,
    '演示活动、账号和成绩均为虚构，可以随意试用。实际驾驶时请遵守交通法规和组织方的要求。',
  ]),
  '/download': page('下载 Ranvik', ['这是本地演示服务器的页面。正式版本在这里下载安装包，演示服务器没有安装包。']),
  '/organizers': page('和 Ranvik 一起办活动', [
    '这是本地演示服务器的页面。正式版本在这里介绍怎样和 Ranvik 合作办活动。',
  ]),
}
