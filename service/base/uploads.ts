// Pictures that apps have sent, in memory.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { refuse } from './refusal.ts';
import { keep } from './state.ts';

interface StoredPicture {
  type: 'image/jpeg' | 'image/png';
  content: Buffer;
  toJSON(): unknown;
}

const state = keep('uploads', () => ({ pictures: new Map<string, StoredPicture>() })); // by path

/** Stores the part `file` of a multipart form. Returns the answer for the client: `{url}`, a path below `/uploads/`. */
export async function receivePicture(request: FastifyRequest, folder: string) {
  const { content } = await receiveForm(request);
  return { url: storePicture(folder, content) };
}

/** The part `file` of a multipart form, and the text fields before it. */
export async function receiveForm(request: FastifyRequest) {
  const file = request.isMultipart() ? await request.file() : undefined;
  if (file?.fieldname !== 'file') refuse(400, 'Vui lòng chọn một ảnh.');
  const content = await file.toBuffer();
  const fields: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(file.fields)) {
    if (field && 'value' in field) fields[name] = field.value;
  }
  const { filename: name, mimetype: type } = file;
  request.body = { ...fields, file: { name, type, size: content.length } }; // for the request list
  return { content, fields };
}

export function storePicture(folder: string, content: Buffer) {
  const type = pictureType(content) ?? refuse(400, 'Ảnh phải có dạng JPEG hoặc PNG.');
  const path = `/uploads/${folder}/${randomUUID()}.${type === 'image/png' ? 'png' : 'jpg'}`;
  state.pictures.set(path, { type, content, toJSON: () => `${type}, ${content.length} bytes` });
  return path;
}

/** A picture to start with, from `service/pictures`. */
export const storeSeedPicture = (folder: string, file: string) =>
  storePicture(folder, readFileSync(`service/pictures/${file}`));

export function sendSeedPicture(reply: FastifyReply, file: string) {
  const content = readFileSync(`service/pictures/${file}`);
  reply.type(pictureType(content) ?? 'image/png').header('Cache-Control', 'private, max-age=300');
  return content;
}

export const isStoredPicture = (path: string) => state.pictures.has(path);

export function sendPicture(reply: FastifyReply, path: string | null) {
  const picture = path === null ? undefined : state.pictures.get(path);
  if (!picture) refuse(404, 'Không tìm thấy ảnh.');
  reply.type(picture.type).header('Cache-Control', 'private, max-age=300');
  return picture.content;
}

function pictureType(content: Buffer) {
  if (content.subarray(0, 3).equals(Buffer.from([0xff, 0xd8, 0xff]))) return 'image/jpeg';
  if (content.subarray(0, 4).equals(Buffer.from([0x89, 0x50, 0x4e, 0x47]))) return 'image/png';
  return null;
}
