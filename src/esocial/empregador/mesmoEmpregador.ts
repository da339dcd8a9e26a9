import { type ComCnpj, mesmoEmpregador } from '@/folha/contrato/mesmoEmpregador'

/** Para o governo, a matriz e as filiais dela são um empregador só. */
export const saoOMesmoEmpregador = (uma: ComCnpj, outra: ComCnpj): boolean =>
  mesmoEmpregador([uma, outra], uma.id)(outra.id)

/** Os ids da empresa e das outras do grupo que com ela fazem um empregador. */
export function idsDoEmpregador(empresas: readonly ComCnpj[], empresaId: string | null | undefined): string[] {
  if (!empresaId) return []
  const ehODela = mesmoEmpregador(empresas, empresaId)
  return [empresaId, ...empresas.flatMap(({ id }) => (id !== empresaId && ehODela(id) ? id : []))]
}
