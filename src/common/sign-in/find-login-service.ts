import { HttpFailure } from '@/common/api/http';

/** The sign-in pages open without it. */
export const findLoginService = () =>
  import('./login-service').then(
    ({ LoginService }) => LoginService,
    () => Promise.reject(new HttpFailure(-1)),
  );

/** It comes while the user types, so that it is there when the signal goes. */
export const fetchLoginService = () => void setTimeout(() => void findLoginService().catch(() => {}), 1000);
