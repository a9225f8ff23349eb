// Serves the browser build of both apps, each on its own port. The page's settings say which app it is.
import { readFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import { extname, join, normalize } from 'node:path';
import type { Role } from './fields.ts';

/**
 * A relative path, resolved against the directory in which the process was started.
 */
const BUILD = 'dist/web';

/** By the ending of a file. */
export const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.ico': 'image/x-icon',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
};

/** The settings that a phone gets with its build. The map provider is part of the local service. */
export const appSettings = (appVariant: Role, apiPort: number) => ({
  appVariant,
  environment: 'local',
  apiBaseUrl: `http://localhost:${apiPort}`,
  goongApiBase: `http://localhost:${apiPort}/map`,
  goongApiKey: 'local',
  goongMaptilesBase: `http://localhost:${apiPort}/map-tiles`,
  goongMaptilesKey: 'local',
  zaloSharePage: `http://localhost:${apiPort}/zalo/share`,
  vietQrLinks: `http://localhost:${apiPort}/vietqr`,
});

/**
 * Puts the settings at the start of the head, so that they are set before scripts further down
 * run. A page without a plain `<head>` tag comes back unchanged.
 */
export function withSettings(page: string, settings: object) {
  // A "</script>" inside a setting would end the script element early. The escaped form does not,
  // and JavaScript reads it as the same character.
  const json = JSON.stringify(settings).replaceAll('<', '\\u003c');
  return page.replace('<head>', `<head><script>window.__settings=${json};${MOVED_FROM_OUTSIDE}</script>`);
}

/** Lets the page that shows both phones set their position. */
const MOVED_FROM_OUTSIDE =
  "addEventListener('message',({data,source})=>source===parent&&data?.position&&testDevice.set('position',data.position))";

/**
 * Returns a server that is not listening yet; the caller picks the port.
 */
export function appPages(settings: object, build = BUILD): Server {
  return createServer(async (request, response) => {
    const path = normalize(new URL(request.url ?? '/', 'http://localhost').pathname);
    // The ending decides: `/rides/5?x=1` becomes `/rides/5`, has none and gets index.html, so a
    // path inside the app can be opened directly. `/logo.png` is read from the build.
    const isFile = extname(path) !== '';
    try {
      if (isFile) {
        const content = await readFile(join(build, path));
        // Browsers keep files under `/_expo/` for a year without asking again, so their content
        // must not change under the same name. Other files are checked with the server before
        // reuse.
        const caching = path.startsWith('/_expo/') ? 'public, max-age=31536000, immutable' : 'no-cache';
        response
          .writeHead(200, { 'Content-Type': CONTENT_TYPES[extname(path)] ?? '', 'Cache-Control': caching })
          .end(content);
      } else {
        // Read for each request, so a new build shows up without a restart.
        const page = await readFile(join(build, 'index.html'), 'utf8');
        response.writeHead(200, { 'Content-Type': CONTENT_TYPES['.html'], 'Cache-Control': 'no-store' });
        response.end(withSettings(page, settings));
      }
    } catch {
      // Headers are written only after a successful read, so a failed one can still choose its
      // status here. A missing favicon gets an empty 204 instead of an error.
      if (path === '/favicon.ico') response.writeHead(204).end();
      else if (isFile) response.writeHead(404, { 'Content-Type': 'text/plain' }).end('Not found');
      else response.writeHead(503, { 'Content-Type': 'text/plain' }).end('No browser build yet: run `npm start`.');
    }
  });
}
