import type { User } from './people';
import { ask, get, resource, type Wrapped } from './resource';
import { PROPS } from '@/common/config/props';

export interface Credentials {
  user: { email: string; password: string };
}

export const SignInAPI = resource({
  base: 'apiUrl',
  path: '/users/sign_in',
  actions: {
    login: ask<{ user: Pick<User, 'email' | 'authentication_token'> }, Credentials>(),
  },
});

export const AuthenticationAPI = resource({
  base: 'apiUrl',
  path: '/v2/authenticate',
  actions: {
    authenticate: ask<Wrapped<'user', User>[], Partial<Credentials>>(undefined, {
      list: true,
      headers: () => ({ 'Accessible-Type': PROPS.authAccessTypeKey }),
    }),
  },
});

export const AboutMeV2API = resource({
  base: 'apiUrl',
  path: '/v2/about_me',
  actions: {
    get: get<Wrapped<'user', User>>(),
  },
});

/** No caller yet. */
export const ResetPasswordAPI = resource({
  base: 'apiUrl',
  path: '/1/users/reset_password/',
  actions: {
    reset: get(),
  },
});
