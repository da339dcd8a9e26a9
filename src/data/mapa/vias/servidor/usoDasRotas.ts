import { somar } from '@nuvem/comum/valores'
import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '../../../calendario/fuso'

/** Quantas consultas aos serviços de rotas e de mapas, que se pagam, cada empresa fez no mês. */
export function contarUsoDasRotas(banco: Banco, orgId: string, consultas: number): Promise<unknown> {
  const mes = hoje().slice(0, 7)
  return banco.mesclar(`uso_rotas/${orgId}_${mes}`, {
    orgId,
    mes,
    consultas: somar(consultas),
  })
}
