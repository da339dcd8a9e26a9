import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes } from './contratoNoMes'
import { retencoesDaPrevista, segueOContrato } from './previstaComoOContrato'

interface Passagem {
  era: Posto
  posto: Posto
  /** O da fatura, e o que o posto tem agora. */
  contratos: readonly Contrato[]
  /** O dia em que se soube. */
  em: Dia
}

/**
 * O que se cobra a mais por um posto deve-o quem o tinha no mês, como o próprio mês: dito tarde que ele passou a outro cliente, vai com
 * ele. O que não diz o posto pode ser de antes, e fica com quem se escolheu. Nulo quando a fatura não muda.
 */
export function cobrancaComOPosto(
  prevista: Fatura,
  { era, posto, contratos, em }: Passagem,
  base?: BaseParaCalculo,
): Partial<Fatura> | null {
  const { competencia, contratoId, adicional } = prevista
  if (!competencia || !segueOContrato(prevista) || (contratoId && !adicional)) return null
  const [antes, agora] = [era, posto].map(um => naData(um, `${competencia}-01`))
  const { clienteId } = agora!
  if (!clienteId || antes!.clienteId !== prevista.clienteId || clienteId === prevista.clienteId) return null
  if (!contratoId) return { clienteId }
  const contrato = [contratoId, agora!.contratoId]
    .flatMap(id => contratos.find(um => um.id === id) ?? [])
    .map(um => contratoNoMes(um, competencia))
    .find(um => um.clienteId === clienteId)
  if (!contrato) return null
  const donos = { clienteId, contratoId: contrato.id, empresaId: contrato.empresaId || prevista.empresaId }
  return contrato.id === contratoId
    ? donos
    : { ...donos, retencoes: retencoesDaPrevista(prevista, brutoDaFatura(prevista), { contrato, em }, base) }
}
