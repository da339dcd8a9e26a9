import { limparDocumento } from '@/data/texto/documento'
import { type ComCnpj, mesmoEmpregador } from './mesmoEmpregador'

/** Para o governo, a matriz e as filiais dela são um empregador só. */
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
