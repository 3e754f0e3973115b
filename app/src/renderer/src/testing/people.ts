import type { FirmRole, LoginAnswer } from '@morvela/contract/auth';
import type { AuthUser } from '../session/authSlice.ts';
import { refuse, type SentRequest } from './fakeBackend.ts';

/** The server's record of someone. The e-mail address follows from the id. */
export const person = (
  id: string,
  { role, ...rest }: Partial<LoginAnswer> & { role?: Partial<FirmRole> } = {},
): LoginAnswer => ({
  id,
  email: `${id}@example.com`,
  name: id,
  isSuperAdmin: false,
  isPasswordChangeRequired: false,
  roles: [
    {
      roleId: `${id}-role`,
      roleCode: 'CA_EMPLOYEE',
      roleName: 'CA Employee',
      firmId: 'firm-1',
      firmName: 'Rao & Associates',
      firmStatus: 'ACTIVE',
      rank: 5,
      permissions: [],
      ...role,
    },
  ],
  ...rest,
});

export const authUser = (id: string, options?: Parameters<typeof person>[1]): AuthUser => {
  const answer = person(id, options);
  const [role] = answer.roles;
  const activeFirmId = role?.firmId ?? null;
  return {
    ...answer,
    activeFirmId,
    activeFirmStatus: role?.firmStatus ?? null,
    tenantId: activeFirmId ?? '',
  };
};

const reply = (body: unknown) => new Response(JSON.stringify(body));

/** The identity provider's answers, for `fakeBackend`. Every password is right; a token names its owner. */
export const identityAnswers = () => {
  let tokens = 0;
  const tokenOf = (email: string) => {
    tokens += 1;
    return `${email}#${tokens}`;
  };
  const accounts = '/identitytoolkit.googleapis.com/v1/accounts';
  return {
    [`POST ${accounts}:signInWithPassword`]: ({ body }: SentRequest) => {
      const { email } = body as { email: string };
      return reply({
        localId: email,
        email,
        idToken: tokenOf(email),
        refreshToken: email,
        expiresIn: '3600',
      });
    },
    [`POST ${accounts}:lookup`]: ({ body }: SentRequest) => {
      const email = (body as { idToken: string }).idToken.split('#')[0];
      return reply({ users: [{ localId: email, email }] });
    },
    'POST /securetoken.googleapis.com/v1/token': ({ body }: SentRequest) => {
      const email = new URLSearchParams(String(body)).get('refresh_token');
      if (!email) return refuse(400, 'INVALID_REFRESH_TOKEN');
      return reply({ access_token: tokenOf(email), refresh_token: email, expires_in: '3600' });
    },
  };
};
