export { LoginTile } from './login/definition';
export { RegistrationTile } from './registration/definition';
export { UserDetailsTile } from './user-details/definition';
