// The page that shows both apps side by side.
import { BIKE_DRIVER_PHONE, CAR_DRIVER_PHONE, FIRST_PIN, RIDER_PHONE } from './base/accounts.ts';

/**
 * The apps are expected on the two ports after `port`: 4000 gives 4001 for the rider and 4002 for
 * the driver. The driver's frame must stay second, because the driving script posts positions to
 * `frames[1]`, and the browser drops them if that frame has another origin than the script names.
 * The scripts fetch relative paths, so the origin that serves the page must also answer
 * `/__local`. A frame is 660 to 931 pixels high: a window of 900 gives 900 - 182 = 718. The
 * helpers are constants defined further down, so the page can be built only once the module has
 * loaded.
 */
export const bothPhonesPage = ({ port, hasAutopilot }: { port: number; hasAutopilot: boolean }) => `<!doctype html>
<html lang="vi">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Zuvo: hai điện thoại</title>
<link rel="icon" href="data:,">
<style>
  * { box-sizing: border-box; margin: 0 }
  body { min-height: 100vh; padding: 28px 24px 32px; background: #EEF3F9; color: #1B2735; font: 15px/1.5 system-ui, sans-serif }
  main { display: flex; flex-wrap: wrap; justify-content: center; gap: 32px 56px }
  section { width: 428px; max-width: 100% }
  header { display: flex; justify-content: space-between; align-items: baseline; padding: 0 12px }
  h1 { font-size: 19px; font-weight: 650 }
  a { color: #0068FF; text-decoration: none }
  a:hover { text-decoration: underline }
  .accounts { padding: 2px 12px 14px; color: #56657A }
  .accounts b { color: #1B2735; font-weight: 600; font-variant-numeric: tabular-nums; user-select: all }
  iframe { display: block; width: 100%; height: min(931px, max(660px, 100vh - 182px)); border: 8px solid #16202E; border-radius: 42px; background: #FFF; box-shadow: 0 18px 48px #1B273526 }
  footer { display: flex; flex-wrap: wrap; justify-content: center; gap: 6px 28px; margin-top: 24px; color: #56657A }
  label { display: flex; align-items: center; gap: 10px; cursor: pointer }
  input { appearance: none; position: relative; width: 40px; height: 24px; border-radius: 12px; background: #B8C4D2; transition: background .15s; cursor: pointer }
  input::after { content: ''; position: absolute; inset: 3px auto auto 3px; width: 18px; height: 18px; border-radius: 9px; background: #FFF; transition: translate .15s }
  input:checked { background: #0068FF }
  input:checked::after { translate: 16px }
  button { padding: 4px 12px; border: 0; border-radius: 12px; background: #D9E4F2; color: #0B4DB3; font: inherit; cursor: pointer }
  :focus-visible { outline: 2px solid #0068FF; outline-offset: 2px }
</style>
</head>
<body>
<main>
  ${phone('Khách hàng', port + 1, `<b>${RIDER_PHONE}</b>`)}
  ${phone('Tài xế', port + 2, `<b>${BIKE_DRIVER_PHONE}</b> xe máy, <b>${CAR_DRIVER_PHONE}</b> ô tô`)}
</main>
<footer>
  <span>Mã PIN và mọi mã xác minh: <b>${FIRST_PIN}</b></span>
  ${hasAutopilot ? AUTOPILOT : ''}
  ${drivenPhone(port + 2)}
  ${CUSTOMERS}
  <span>Máy không có camera? <a href="http://localhost:${port + 2}/?set.simulatorCameraBypass=true" target="phone-${port + 2}">Cho tài xế bỏ qua quét mặt</a></span>
</footer>
</body>
</html>`;

/**
 * The frame's name carries the port so that a link with the same `target` loads into this phone
 * instead of a new tab, as the camera link in the footer does. Another port means another origin,
 * to which browsers refuse location, camera and microphone unless `allow` lists them. `accounts`
 * is inserted as markup, while `title` also stands in an attribute and must contain no double
 * quote.
 */
const phone = (title: string, port: number, accounts: string) => `<section>
    <header><h1>${title}</h1><a href="http://localhost:${port}" target="_blank">localhost:${port}</a></header>
    <p class="accounts">${accounts}</p>
    <iframe title="${title}" name="phone-${port}" src="http://localhost:${port}" allow="geolocation; camera; microphone; clipboard-read; clipboard-write; autoplay"></iframe>
  </section>`;

/**
 * The box is empty until the state arrives, and stays so if the state has no `autopilot`. Setting
 * `checked` from a script fires no change event, so loading the page sends no PATCH. The state is
 * read just once; a later change made elsewhere shows after a reload. The scripts of the page
 * share one global scope, so their top-level constants need different names.
 */
const AUTOPILOT = `<label><input type="checkbox" role="switch" id="autopilot">Tài xế mô phỏng nhận chuyến khi không ai nhận</label>
  <script>
    const autopilot = document.getElementById('autopilot');
    fetch('/__local/state').then(answer => answer.json()).then(state => { autopilot.checked = Boolean(state.autopilot?.on); });
    autopilot.onchange = () => fetch('/__local/autopilot', {
      method: 'PATCH',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ on: autopilot.checked }),
    });
  </script>`;

/** The switch that moves the driver's phone along the route, twice as fast as on real streets. */
const drivenPhone = (
  driverPort: number,
) => `<label><input type="checkbox" role="switch" id="drive">Điện thoại tài xế tự chạy theo chuyến</label>
  <script>
    const drive = document.getElementById('drive');
    setInterval(async () => {
      if (!drive.checked) return;
      const answer = await fetch('/__local/drive', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ seconds: 2 }),
      });
      const { position } = await answer.json();
      if (position) frames[1].postMessage({ position }, 'http://localhost:${driverPort}');
    }, 1000);
  </script>`;

/**
 * One handler on the paragraph serves both buttons, and the value of the pressed one is sent as
 * `books`. Clicks on the plain text arrive here too, but a paragraph has no `value`, so they end
 * at the first check. A successful answer empties the output, which removes the message of an
 * earlier failure.
 */
const CUSTOMERS = `<p id="customers">Khách của tài xế đang hoạt động: <button value="now">đặt xe ngay</button> <button value="later">đặt trước</button> <output></output></p>
  <script>
    document.getElementById('customers').onclick = async ({ target }) => {
      if (!target.value) return;
      const answer = await fetch('/__local/customers', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ books: target.value }),
      });
      document.querySelector('#customers output').value = answer.ok ? '' : 'Chưa có tài xế nào bật hoạt động.';
    };
  </script>`;
