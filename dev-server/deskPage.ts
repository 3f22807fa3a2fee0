/*
 * Answers requests under /desk. A single name without a dot is taken as a script, which is read
 * and transpiled anew on each request; other paths go to `files`, and what isn't found gets a 404.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { site } from './site'

const folder = `${import.meta.dirname ?? __dirname}/desk`
const files = site(folder)

/** Serves the desk. Its scripts are TypeScript and turned into what browsers run when they are asked for. */
export async function answerDesk(request: IncomingMessage, response: ServerResponse, path: string): Promise<void> {
  // /desk/phoneLink gives phoneLink, the form in which the scripts import each other; a name with
  // a dot or a further slash doesn't match.
  const script = /^\/desk\/(\w+)$/.exec(path)?.[1]
  if (!script) {
    if (!(await files(request, response, path.slice('/desk'.length) || '/'))) response.writeHead(404).end()
    return
  }
  const source = await readFile(`${folder}/${script}.ts`, 'utf8').catch(() => null)
  if (source === null) {
    response.writeHead(404).end()
    return
  }
  const { default: typescript } = await import('typescript')
  // Turns one file at a time without checking types, so type errors don't show here.
  const { outputText } = typescript.transpileModule(source, {
    compilerOptions: { target: typescript.ScriptTarget.ES2022, module: typescript.ModuleKind.ES2022 },
  })
  response.writeHead(200, { 'content-type': 'text/javascript; charset=utf-8', 'cache-control': 'no-cache' })
  response.end(outputText)
}
