import { routeGroup } from '../access/service';

const service = routeGroup();

/** The page that explains why communicators of other makers are replaced. */
service.get('/network-sunset', (call) =>
  call.html(
    '<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>Network Sunset</title><style>body{font:17px/1.5 system-ui;max-width:40em;margin:auto;padding:16px}</style><h1>Network Sunset</h1><p>Carriers switch their older networks off. A communicator that knows no newer one then reports nothing.</p></html>',
  ),
);

export default service;
