import type { RouteObject } from 'react-router'
import { RotaDoModulo } from '../casca/RotaDoModulo'
import { RedirecionarInicio, RotaDoLogin, RotaProtegida } from './guardas'

const protegida = (path: string, element: React.ReactNode): RouteObject => ({
  path,
  element: <RotaProtegida>{element}</RotaProtegida>,
})

export const rotas: RouteObject[] = [
  { path: '/login', element: <RotaDoLogin /> },
  protegida('/', <RedirecionarInicio />),
  protegida('/app', <RotaDoModulo />),
  protegida('/app/:key', <RotaDoModulo />),
  protegida('*', <RedirecionarInicio />),
]
