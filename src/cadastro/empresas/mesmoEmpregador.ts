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
