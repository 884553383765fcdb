import { notFound } from '../core/errors';
import { files } from '../core/files';
import { family } from '../access/service';

const service = family();

/** Pictures are open to everybody, as a page shows them without a session. */
service.get('/Uploads/*', (call) => {
  const path = decodeURIComponent(call.req.path.replace('/cloud/imageApiUrl', ''));
  const file = call.var.world.of(files).get(path);
  if (!file) throw notFound();
  return call.body(file.content, 200, {
    'Content-Type': file.type,
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'",
    'X-Content-Type-Options': 'nosniff',
  });
});

export default service;
