import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import { useAuth } from '@/sessao/contexto'
import { abasDoAppDeCampo } from '@/sessao/permissoes/abas'
import { podeAbrir } from '@/sessao/permissoes/decidir'

export const APP_DE_CAMPO = 'campo'

/** As do aplicativo, e o que quem trabalha na rua também faz pelo celular. */
const TELAS_DO_CAMPO = new Set([
  ...abasDoAppDeCampo.map(({ key }) => key),
  'meu-holerite',
  'meu-espelho',
  'minhas-assinaturas',
  'aprovacoes',
  'gestor-caixa',
  'central-ajuda',
])

export const ehTelaDoCampo = (key: string): boolean => TELAS_DO_CAMPO.has(key)

/** O aplicativo de campo é do celular, salvo para quem foi liberado nele também no computador. */
export function useUsaAppDeCampo(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const aqui = canalDoAparelho() !== 'web-computador' || permissoes?.campoNoComputador === true
  return aqui && podeAbrir(role, APP_DE_CAMPO, permissoes, isSuperAdmin)
}
