// What belongs to the signed-in user.
import { userResponse } from './accounts.mjs';

export const profileRoutes = {
  'GET /users/profile': ['user', ({ user }) => ({ user: userResponse(user) })],
};
