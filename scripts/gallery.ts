// Shows every component in its states: `npm run gallery`, then open the printed address.
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { CONTENT_TYPES } from '../service/base/appPages.ts';
import { exportWeb } from './exportWeb.ts';

const port = Number(process.env.PORT ?? 4010);
const folder = `dist/gallery-${port}`; // a folder for each port, so that several galleries can run at once

console.log('Building the gallery …');
exportWeb(folder, 'gallery/App.tsx');

createServer(async (request, response) => {
  const path = normalize(new URL(request.url ?? '/', 'http://localhost').pathname);
  const file = path === '/' ? '/index.html' : path;
  try {
    const content = await readFile(join(folder, file));
    response
      .writeHead(200, { 'Content-Type': CONTENT_TYPES[extname(file)] ?? 'application/octet-stream' })
      .end(content);
  } catch {
    response.writeHead(404).end();
  }
}).listen(port, '127.0.0.1', () => console.log(`Gallery: http://localhost:${port}`));
