// Pages that the apps open in the system browser: help, legal documents, invitations.
import type { FastifyReply } from 'fastify';
import { z } from 'zod';
import { isSupportedLegalRevision, type LegalDocumentKey } from '../src/core/config/legalRevisions.ts';
import { referrerOf } from './base/accounts.ts';
import { refuse } from './base/refusal.ts';
import type { Resource } from './base/routes.ts';
import { legalDocument } from './legal.ts';

/**
 * Answers browser requests with whole HTML pages built from strings. A handler makes a body from
 * fixed text, a legal document or a template and hands it to `page`, which sets the content type
 * and adds the shared layout. Legal pages first go through `publicDocument`, which turns a
 * document key and a revision into a title and markup. `page` and `paragraphs` insert their text
 * as it stands, so free text from a query has to be escaped by the handler before it gets there.
 */
const revision = z.strictObject({ revision: z.string() });
/**
 * Either the rider's pair or the driver's pair. Both objects are strict, so a mixture matches
 * neither, and testing for `riderPrivacy` is enough to tell them apart below.
 */
const bothRevisions = z.union([
  z.strictObject({ riderPrivacy: z.string(), riderTerms: z.string() }),
  z.strictObject({ driverPrivacy: z.string(), driverAgreement: z.string() }),
]);

export const publicPages: Resource = {
  routes({ anyone }) {
    anyone.get('/review-docs/help', {}, ({ reply }) => page(reply, 'Trợ giúp', HELP));

    // `as const` keeps the document names as literal types, which `publicDocument` needs. The
    // first pair, for example, becomes `/review-docs/terms/customer`.
    for (const [path, document] of [
      ['terms/customer', 'RIDER_TERMS'],
      ['privacy/customer', 'RIDER_PRIVACY'],
      ['terms/driver', 'DRIVER_PARTNER_AGREEMENT'],
      ['privacy/driver', 'DRIVER_PRIVACY'],
    ] as const) {
      anyone.get(`/review-docs/${path}`, { query: revision }, ({ query, reply }) => {
        const { title, body } = publicDocument(document, query.revision);
        return page(reply, title, body);
      });
    }
    anyone.get('/review-docs/terms', { query: bothRevisions }, ({ query, reply }) => {
      // The order here is the order on the page: terms or agreement first, privacy second.
      const documents: [LegalDocumentKey, string][] =
        'riderPrivacy' in query
          ? [
              ['RIDER_TERMS', query.riderTerms],
              ['RIDER_PRIVACY', query.riderPrivacy],
            ]
          : [
              ['DRIVER_PARTNER_AGREEMENT', query.driverAgreement],
              ['DRIVER_PRIVACY', query.driverPrivacy],
            ];
      // One unsupported revision refuses the whole page, since `publicDocument` then does not
      // return.
      const bodies = documents.map(([document, revision]) => {
        const { title, body } = publicDocument(document, revision);
        return `<h2>${title}</h2>${body}`;
      });
      // Becomes the id of the wrapping element, so a link ending in `#rider` or `#driver` finds
      // its target.
      const anchor = 'riderPrivacy' in query ? 'rider' : 'driver';
      return page(reply, 'Điều khoản và quyền riêng tư', `<div id="${anchor}">${bodies.join('')}</div>`);
    });

    // Stands in for Zalo's own page.
    anyone.get('/zalo/share', { query: z.strictObject({ u: z.url(), t: z.string() }) }, ({ query, reply }) =>
      page(reply, 'Chia sẻ qua Zalo', paragraphs(query.t.replaceAll('&', '&amp;').replaceAll('<', '&lt;'))),
    );

    // Stands in for the service that opens a bank's app.
    anyone.get('/vietqr/pay', { query: z.strictObject({ app: z.string().regex(/^[a-z]+$/) }) }, ({ query, reply }) =>
      page(reply, 'App ngân hàng', paragraphs(`Điện thoại mở app của ngân hàng "${query.app}".`)),
    );

    for (const [path, invitation] of [
      ['/invite/:code', 'Mời bạn đi xe cùng Zuvo'],
      ['/invite/driver/:code', 'Mời bạn trở thành tài xế Zuvo'],
    ] as const) {
      // The page shows the code held by the account that was found, not the text in the URL.
      // `path` is the route's pattern, so an invitation code that contains "driver" cannot change
      // the offset: 2 for the driver route, 1 for the other.
      anyone.get(path, {}, ({ params, reply }) =>
        page(reply, invitation, inviteBody(referrerOf(params.code).referralCode, path.includes('driver') ? 2 : 1)),
      );
    }
  },
};

const HELP = `<h2>Đặt xe</h2><p>Chọn điểm đón, điểm đến và loại xe. Giá hiện trước khi bạn đặt.</p>
<h2>Trong chuyến đi</h2><p>Nhắn tin hoặc gọi cho tài xế ngay trong ứng dụng.</p>
<h2>Cần hỗ trợ thêm</h2><p>Mở mục Hỗ trợ trong ứng dụng và gửi yêu cầu cho chúng tôi.</p>`;

function publicDocument(document: LegalDocumentKey, revision: string) {
  // Comes first because the revision is taken from the query and is written into the markup below;
  // only a supported one gets that far.
  if (!isSupportedLegalRevision(document, revision)) refuse(404, 'Không tìm thấy phiên bản này.');
  const { title, sections, current } = legalDocument(document, revision);
  const state = current ? 'đang áp dụng' : 'đã được thay thế';
  const texts = sections.map(({ heading, body }) => `<h3>${heading}</h3>${paragraphs(body)}`);
  return { title, body: `<p class="note">Phiên bản ${revision}, ${state}</p>${texts.join('')}` };
}

/**
 * A blank line separates paragraphs: `a\n\nb` gives `<p>a</p><p>b</p>`. A single line break stays
 * inside its paragraph, where HTML shows it as a space.
 */
const paragraphs = (body: string) =>
  body
    .split('\n\n')
    .map((text) => `<p>${text}</p>`)
    .join('');

/** The app reads the code from the clipboard when it starts. `portOffset` selects the rider's or the driver's app. */
const inviteBody = (code: string, portOffset: 1 | 2) => `<p>Mã giới thiệu của bạn: <b>${code}</b></p>
<button id="open">Sao chép mã và mở ứng dụng</button>
<script>
  document.getElementById('open').onclick = async () => {
    await navigator.clipboard.writeText('KIVRA_LOCAL_INVITE:${code}');
    location.href = 'http://' + location.hostname + ':' + (Number(location.port) + ${portOffset});
  };
</script>`;

/**
 * Returns the markup as the handler's answer, so callers must return it in turn. The title is used
 * twice, for the browser tab and for the heading.
 */
function page(reply: FastifyReply, title: string, body: string) {
  reply.type('text/html; charset=utf-8');
  return `<!doctype html>
<html lang="vi">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<link rel="icon" href="data:,">
<style>
  body { max-width: 680px; margin: 0 auto; padding: 32px 20px 64px; color: #1B2735; font: 16px/1.6 system-ui, sans-serif }
  h1 { margin: 0 0 20px; font-size: 26px; line-height: 1.25 }
  h2 { margin: 28px 0 4px; font-size: 19px }
  h3 { margin: 20px 0 2px; font-size: 16px }
  p { margin: 0 0 12px }
  .note { color: #687280 }
  button { min-height: 48px; margin-top: 12px; padding: 0 24px; border: 0; border-radius: 12px; background: #0068FF; color: #FFF; font: 600 16px system-ui, sans-serif; cursor: pointer }
</style>
</head>
<body><h1>${title}</h1>${body}</body>
</html>`;
}
