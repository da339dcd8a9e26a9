import type { Empresa } from '@/cadastro/tipos'
import { raizDaInscricao } from '../montagem/campos'

type ComCnpj = Pick<Empresa, 'id' | 'cnpj'>

/** Para o governo, a matriz e as filiais dela são um empregador só. */
export const saoOMesmoEmpregador = (uma: Pick<Empresa, 'cnpj'>, outra: Pick<Empresa, 'cnpj'>): boolean =>
  !!raizDaInscricao(1, uma.cnpj) && raizDaInscricao(1, uma.cnpj) === raizDaInscricao(1, outra.cnpj)

/** Os ids da empresa e das outras do grupo que com ela fazem um empregador. */
export function idsDoEmpregador(empresas: readonly ComCnpj[], empresaId: string | null | undefined): string[] {
  if (!empresaId) return []
  const empresa = empresas.find(({ id }) => id === empresaId)
  const outras = empresas.filter(outra => outra.id !== empresaId && empresa && saoOMesmoEmpregador(empresa, outra))
  return [empresaId, ...outras.map(({ id }) => id)]
}
