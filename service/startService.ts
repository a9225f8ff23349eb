/*
 * Runs the service's HTTP server with its sockets and, unless the port is 0, a web server for each
 * of the two apps. State is reset and seeded first, then the routes are registered, the sockets
 * are attached to the ready server, and only after that do the ports open. The caller gets the
 * origin and a `stop` that closes it all again.
 */
import type { Server } from 'node:http';
import { admit } from './base/accounts.ts';
import { appPages, appSettings } from './base/appPages.ts';
import { resetClock } from './base/clock.ts';
import { devPages } from './base/devServer.ts';
import type { Role } from './base/fields.ts';
import { routesOf } from './base/routes.ts';
import { createServer } from './base/server.ts';
import { dropConnections, openSockets } from './base/sockets.ts';
import { resetState } from './base/state.ts';
import { bothPhonesPage } from './bothPhones.ts';
import { controls } from './controls.ts';
import { resources } from './resources.ts';

const HOST = '127.0.0.1';

/**
 * Starts the service on `port`, the rider app on the next port and the driver app on the one after.
 * With port 0 the service takes any free port and serves no apps.
 */
export async function startService(port: number) {
  reset();
  const server = createServer();
  server.register(async (scope) => {
    const routes = routesOf(scope);
    controls(routes, reset);
    for (const resource of resources) resource.routes(routes);
    scope.get('/', (_request, reply) => {
      const hasAutopilot = scope.hasRoute({ method: 'PATCH', url: '/__local/autopilot' });
      return reply.type('text/html').send(bothPhonesPage({ port, hasAutopilot }));
    });
  });
  await server.ready();
  const sockets = openSockets(server.server, admit);

  const pages = port === 0 ? [] : [appServer('rider', port), appServer('driver', port)];
  await server.listen({ port, host: HOST });
  // With port 8000 the rider app listens on 8001 and the driver app on 8002, by their order in
  // `pages`.
  await Promise.all(pages.map((page, index) => listen(page, port + 1 + index)));

  return {
    origin: server.listeningOrigin,
    async stop() {
      for (const page of pages) page.close();
      await sockets.close();
      await server.close();
      resetClock();
    },
  };
}

function appServer(role: Role, port: number) {
  const settings = appSettings(role, port);
  // Unset gives NaN, which is falsy and leads to `appPages`.
  const expoPort = Number(process.env.EXPO_PORT); // set by `npm run dev`
  return expoPort ? devPages(expoPort, settings) : appPages(settings);
}

/**
 * Seeding comes last because it fills the state just emptied, with times read from the clock just
 * reset.
 */
function reset() {
  dropConnections();
  resetClock();
  resetState();
  for (const resource of resources) resource.seed?.();
}

function listen(server: Server, port: number) {
  return new Promise<void>((started, failed) => {
    // A port already in use is reported as an event, not thrown by `listen`; this turns it into a
    // rejection.
    server.once('error', failed);
    server.listen(port, HOST, started);
  });
}
