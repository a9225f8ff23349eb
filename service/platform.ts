// What the operator sets for everybody: minimum builds, texts and pictures of the apps, public pages.
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import { role } from './base/fields.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { setting } from './base/state.ts';

/**
 * Serves the operator's app settings and PNG pictures, and takes one diagnostics post that is
 * checked for shape and then dropped. Handlers read the settings objects during each call, and the
 * interface contents are narrowed to the role that asks. Both picture routes end in
 * `sendPublicPicture` and differ only in the folder they name.
 */
const appUpdateConfig = setting(
  'appUpdateConfig',
  z.strictObject({
    riderEnabled: z.boolean(),
    riderMinimumBuild: z.number(),
    driverBikeEnabled: z.boolean(),
    driverCarEnabled: z.boolean(),
    driverMinimumBuild: z.number(),
  }),
  {
    riderEnabled: true,
    riderMinimumBuild: 1,
    driverBikeEnabled: true,
    driverCarEnabled: true,
    driverMinimumBuild: 1,
  },
);

const uiContentItem = z.strictObject({
  slot: z.string(),
  enabled: z.boolean(),
  title: z.string().nullable(),
  subtitle: z.string().nullable(),
  imageUrl: z.string().nullable(),
});
const uiContent = setting('uiContent', z.strictObject({ version: z.string(), items: z.array(uiContentItem) }), {
  version: '1',
  items: [
    {
      slot: 'RIDER_AUTH_COVER',
      enabled: true,
      title: null,
      subtitle: null,
      imageUrl: '/uploads/ui-media/cover-rider.png',
    },
    {
      slot: 'DRIVER_AUTH_COVER',
      enabled: true,
      title: null,
      subtitle: null,
      imageUrl: '/uploads/ui-media/cover-driver.png',
    },
    {
      slot: 'DRIVER_HOME_HERO',
      enabled: true,
      title: 'Sẵn sàng cho hành trình mới?',
      subtitle: 'Bật online để bắt đầu nhận chuyến gần bạn',
      imageUrl: null,
    },
  ],
});

export const platform: Resource = {
  routes({ anyone, signedIn }) {
    signedIn.get('/platform/app-update-config', {}, () => appUpdateConfig);
    // Slots belong to a role by their prefix: with the defaults, `rider` becomes `RIDER` and keeps
    // one item, `driver` keeps two. Disabled items are sent too, so the app has to look at
    // `enabled`.
    anyone.get('/platform/ui-content', { query: z.strictObject({ role }) }, ({ query }) => ({
      version: uiContent.version,
      items: uiContent.items.filter((item) => item.slot.startsWith(query.role.toUpperCase())),
    }));
    anyone.get('/uploads/ui-media/:file', {}, ({ params, request, reply }) =>
      sendPublicPicture(request, reply, 'service/pictures', params.file),
    );
    anyone.get('/uploads/vehicle-catalog/:file', {}, ({ params, request, reply }) =>
      sendPublicPicture(request, reply, 'assets/vehicles', params.file),
    );
    anyone.post(
      '/diagnostics/access',
      {
        body: z.strictObject({
          tag: z.literal('AUTH_DIAG_TEMP'),
          run: z.unknown(),
          meta: z.unknown(),
          events: z.array(z.unknown()),
        }),
      },
      () => undefined,
    );
  },
};

function sendPublicPicture(request: FastifyRequest, reply: FastifyReply, folder: string, file: string) {
  // The pattern allows no slash and no dot except the one in `.png`, so a name like `../x.png` is
  // refused before a path is built from it.
  if (!/^[A-Za-z0-9_-]+\.png$/.test(file)) refuse(404, 'Không tìm thấy ảnh.');
  let picture: Buffer;
  try {
    picture = readFileSync(`${folder}/${file}`);
  } catch {
    // Any read failure gets the same answer as a bad name. `refuse` does not return, so `picture`
    // is set from here on.
    refuse(404, 'Không tìm thấy ảnh.');
  }
  // The first 16 hex digits of the content's hash, so the tag changes with the bytes. The double
  // quotes belong to the value, because the header is compared as a whole string below.
  const tag = `"${createHash('sha256').update(picture).digest('hex').slice(0, 16)}"`;
  // Set before the 304 branch so that both answers carry the tag and the lifetime of 900 seconds,
  // or 15 minutes.
  reply.headers({ ETag: tag, 'Cache-Control': 'public, max-age=900' });
  if (request.headers['if-none-match'] === tag) return reply.code(304).send();
  reply.type('image/png');
  return picture;
}
