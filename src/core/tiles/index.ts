export { AppPageTile } from './pages/app-page/definition';
export { AppSelectorTile } from './pages/app-selector/definition';
export { CrudTile } from './pages/crud/definition';
export { HtmlTile } from './pages/html/definition';
export { LoginTile } from './people/login/definition';
export { RegistrationTile } from './people/registration/definition';
export { UserDetailsTile } from './people/user-details/definition';
