import type { Mes } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { Contrato } from '../tipos'
import { contratoNoMes } from './contratoNoMes'

/** A fatura de um mês é de quem o contrato era nele. */
export function alcancaOContrato(ator: Ator, contrato: Contrato, competencia: Mes): boolean {
  const { id, empresaId = '', clienteId = '' } = contratoNoMes(contrato, competencia)
  return estaAoAlcance('contratos', ator, { id, dados: { empresaId, clienteId } })
}
