import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const COMPILE_ALL = '//# allFunctionsCalledOnLoad\n';

/**
 * Has browsers compile the start's code beside the page, while it loads: otherwise each function is compiled when it is
 * first called, and the page waits. A script is compiled in one piece, so two halves are ready sooner than the whole.
 */
export function compileAhead(build: string, scripts: string): void {
  const page = join(build, 'index.html');
  const html = readFileSync(page, 'utf8');
  const [tag = '', whole = ''] = /<script src="[^"]+\/(index-[^"]+)" defer><\/script>/.exec(html) ?? [];
  const path = join(build, scripts, whole);
  const code = tag && readFileSync(path, 'utf8');
  const middle = code.indexOf('\n__d(', code.length / 2); // where a module begins
  if (middle < 0) throw new Error('The build looks different from before: see scripts/compileAhead.ts.');

  const firstHalf = whole.replace('index-', 'start-');
  writeFileSync(join(build, scripts, firstHalf), COMPILE_ALL + code.slice(0, middle));
  writeFileSync(path, COMPILE_ALL + code.slice(middle));
  writeFileSync(page, html.replace(tag, tag.replace(whole, firstHalf) + tag));
}
