// Pictures that apps send, and reading them back.
import type { Resource } from './base/routes.ts';
import { receivePicture, sendPicture } from './base/uploads.ts';

export const uploads: Resource = {
  routes({ guest, signedIn }) {
    guest.post('/driver-applications/uploads', {}, ({ request }) => receivePicture(request, 'documents'));
    signedIn.get('/uploads/:folder/:file', {}, ({ params, reply }) =>
      sendPicture(reply, `/uploads/${params.folder}/${params.file}`),
    );
  },
};
