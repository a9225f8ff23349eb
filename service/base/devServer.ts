// Stands in for the browser build during development: passes everything on to Expo's server, fast refresh included.
import { createServer, type IncomingMessage, type Server, request as send } from 'node:http';
import { pipeline } from 'node:stream';
import { withSettings } from './appPages.ts';

/**
 * Relays requests and upgrades to the Expo server on `expoPort`. `forward` opens the matching
 * outgoing request for both. HTML answers are read whole so that `withSettings` can insert the
 * settings, while other answers are streamed unchanged. Until Expo accepts connections, the
 * browser gets `STARTING`, which reloads itself after a second.
 */
export function devPages(expoPort: number, settings: object): Server {
  const forward = (incoming: IncomingMessage) =>
    send({
      host: 'localhost',
      port: expoPort,
      path: incoming.url,
      method: incoming.method,
      headers: {
        ...incoming.headers,
        host: `localhost:${expoPort}`,
        origin: `http://localhost:${expoPort}`,
        'accept-encoding': 'identity', // the page is changed on its way
      },
    });

  const server = createServer((request, response) => {
    const forwarded = forward(request);
    forwarded.on('error', () => response.writeHead(503, { 'Content-Type': 'text/html' }).end(STARTING));
    forwarded.on('response', async (answer) => {
      if (!answer.headers['content-type']?.startsWith('text/html')) {
        response.writeHead(answer.statusCode ?? 502, answer.headers);
        return answer.pipe(response);
      }
      const page = Buffer.concat(await answer.toArray()).toString();
      // Expo's other headers are dropped here: a content length, for one, would no longer fit the
      // changed page.
      response.writeHead(answer.statusCode ?? 502, { 'Content-Type': 'text/html; charset=utf-8' });
      response.end(withSettings(page, settings));
    });
    request.pipe(forwarded);
  });

  server.on('upgrade', (request, socket) => {
    const forwarded = forward(request);
    forwarded.on('error', () => socket.destroy());
    forwarded.on('upgrade', (answer, upstream, head) => {
      const headers = Object.entries(answer.headers).map(([name, value]) => `${name}: ${value}`);
      socket.write(`HTTP/1.1 101 Switching Protocols\r\n${headers.join('\r\n')}\r\n\r\n`);
      // `head` holds bytes that arrived right behind the upgrade answer. They must go out before
      // the pipeline starts, or the stream would lose its beginning.
      socket.write(head);
      pipeline(socket, upstream, socket, () => {}); // closes both ends when one breaks
    });
    // Nothing is piped into this request, so it must be ended here to be sent at all.
    forwarded.end();
  });
  return server;
}

const STARTING = '<meta http-equiv="refresh" content="1"><p style="font: 16px system-ui">Expo is starting …</p>';
