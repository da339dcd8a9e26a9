import { limparDocumento } from '@/data/texto/documento'
import type { Empresa } from '../tipos'

export type ComCnpj = Pick<Empresa, 'id' | 'cnpj'>

const raizDoCnpj = (empresa: ComCnpj | undefined) => limparDocumento(empresa?.cnpj).slice(0, 8)

/** A matriz e as filiais são um empregador só. O que se fechou para todas as empresas é de qualquer uma. */
export const mesmoEmpregador =
  (empresas: readonly ComCnpj[], empresaId: string) =>
  (outraId: string | null | undefined): boolean => {
    if (!outraId || !empresaId || outraId === empresaId) return true
    const raizDe = (id: string) => raizDoCnpj(empresas.find(empresa => empresa.id === id))
    const raiz = raizDe(empresaId)
    return !!raiz && raiz === raizDe(outraId)
  }

export const saoOMesmoEmpregador = (uma: ComCnpj, outra: ComCnpj): boolean =>
  mesmoEmpregador([uma, outra], uma.id)(outra.id)

/** Os ids da empresa e das outras do grupo que com ela fazem um empregador. */
export function idsDoEmpregador(empresas: readonly ComCnpj[], empresaId: string | null | undefined): string[] {
  if (!empresaId) return []
  const ehODela = mesmoEmpregador(empresas, empresaId)
  return [empresaId, ...empresas.flatMap(({ id }) => (id !== empresaId && ehODela(id) ? id : []))]
}

/** Vazia na matriz. As tabelas do governo são uma só para o CNPJ: nelas, é o que distingue o que é de cada filial. */
export function ordemDaFilial(empresa: Pick<ComCnpj, 'cnpj'> | null | undefined): string {
  const ordem = limparDocumento(empresa?.cnpj).slice(8, 12)
  return ordem.length < 4 || ordem === '0001' ? '' : ordem
}
