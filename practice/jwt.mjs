// Signed tokens (JSON Web Tokens with HMAC-SHA256).
import { createHmac, timingSafeEqual } from 'node:crypto';

const encode = (value) => Buffer.from(JSON.stringify(value)).toString('base64url');
const macOf = (text, key) => createHmac('sha256', key).update(text).digest('base64url');

export function signToken(claims, key) {
  const text = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return `${text}.${macOf(text, key)}`;
}

/** The claims of a token that was signed with `key`; whether it has expired is not looked at. */
export function readToken(token, key) {
  const [header, claims, mac = ''] = token.split('.');
  const [given, expected] = [mac, macOf(`${header}.${claims}`, key)].map((text) => Buffer.from(text));
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
  return JSON.parse(Buffer.from(claims, 'base64url').toString());
}
