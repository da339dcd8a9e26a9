import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { contratoDoPosto } from '@/escalas/lotar/contratoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes } from './contratoNoMes'
import { deveOMes } from './contratoSituacao'
import { retidoDe, segueOContrato } from './previstaComoOContrato'

interface Passagem {
  era: Posto
  posto: Posto
  /** Cada um já passado por `contratoAteOEncerramento`. */
  contratos: readonly Contrato[]
  /** O dia em que se soube. */
  em: Dia
}

/**
 * O que se cobra a mais por um posto deve-o quem o tinha no mês, como o próprio mês: dito tarde que ele passou a outro cliente, vai com
 * ele. O que não diz o posto pode ser de antes, e fica com quem se escolheu. Quem ainda não tem contrato para o posto deve-o na mesma,
 * e a cobrança, que continua a ser a mais, espera por ele. Nulo quando a fatura não muda.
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
  const passou = antes!.clienteId === prevista.clienteId && clienteId !== prevista.clienteId
  const espera = adicional && !contratoId && clienteId === prevista.clienteId
  if (!clienteId || !(passou || espera)) return null
  if (!adicional) return { clienteId }
  const doCliente = contratos.map(um => contratoNoMes(um, competencia)).filter(um => um.clienteId === clienteId)
  const contrato =
    doCliente.find(({ id }) => id === contratoId) ?? contratoDoPosto(doCliente, um => deveOMes(um, competencia))(agora!)
  if (!contrato) return espera ? null : { clienteId, contratoId: undefined, retencoes: undefined }
  const donos = { clienteId, contratoId: contrato.id, empresaId: contrato.empresaId || prevista.empresaId }
  return contrato.id === contratoId
    ? donos
    : { ...donos, retencoes: retidoDe(prevista, brutoDaFatura(prevista), { contrato, em }, base) }
}
