/*
 * Tells whether the signed-in user may see event values, using the session's role, permissions and
 * super-admin flag.
 */
import { useAuth } from './contexto'
import { podeVerValoresDosEventos } from './permissoes/direitos'

export function usePodeVerValores(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return podeVerValoresDosEventos(role, permissoes, isSuperAdmin)
}
