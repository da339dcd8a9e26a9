import type { CamposLembrados } from '@nuvem/comum/anteriores'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type ComPassado, naData, tudoOQueValeu, ultimoDiaEmQue } from '@/data/passado/passado'
import type { Contrato, Fatura } from '../tipos'

export const PARTES_DO_CONTRATO = ['clienteId', 'empresaId'] as const

/**
 * De quem é, por quem sai e de quanto é a fatura de cada mês, e se o contrato descansou nele: o serviço de antes não se cobra de quem,
 * nem pelo que, veio depois.
 */
export const LEMBRADOS_DO_CONTRATO = {
  porMes: { clienteId: null, empresaId: null, valorMensalCentavos: null, status: 'Ativo' },
} satisfies CamposLembrados

type ComPartes = Partial<Pick<Contrato, 'clienteId' | 'empresaId' | 'status'>>

/** O contrato com o cliente e a empresa que tinha no mês, e suspenso se nele o estava. Quando se encerrou, di-lo a vigência. */
export function contratoNoMes<C extends ComPartes>(contrato: C, competencia: Mes | undefined): C {
  if (!competencia) return contrato
  const noMes = naData(contrato, `${competencia.slice(0, 7)}-01`)
  const { status } = contrato
  return noMes.status === status || [noMes.status, status].includes('Suspenso') ? noMes : { ...noMes, status }
}

type DeQuemSeCobra = Partial<Pick<Fatura, 'competencia' | 'clienteId' | 'adicional'>>

/**
 * O contrato para esta fatura. A do mês é de quem o tem nele; uma cobrança a mais também se faz, num mês aberto, a quem o teve antes, e
 * sai com o contrato como era no último mês dele.
 */
export function contratoDaFatura<C extends ComPartes & ComPassado>(
  contrato: C,
  { competencia, clienteId, adicional }: DeQuemSeCobra,
): C {
  const noMes = contratoNoMes(contrato, competencia)
  if (!adicional || !competencia || !clienteId || noMes.clienteId === clienteId) return noMes
  const ultimoDele = ultimoDiaEmQue(noMes, um => um.clienteId === clienteId)
  return ultimoDele && ultimoDele < competencia ? contratoNoMes(contrato, ultimoDele) : noMes
}

/** Por que este cliente não recebe esta fatura pelo contrato; nulo se a recebe. */
export function recusaDeOutroCliente(contrato: ComPartes & ComPassado, fatura: DeQuemSeCobra): string | null {
  const recebe = (adicional = fatura.adicional) =>
    contratoDaFatura(contrato, { ...fatura, adicional }).clienteId === fatura.clienteId
  if (recebe()) return null
  return recebe(true)
    ? `Em ${mesBr(fatura.competencia)} este contrato é de outro cliente: a este só se cobra como "Faturamento adicional".`
    : 'Este contrato é de outro cliente.'
}

/** O de agora, e os de antes: os postos que mudaram com o contrato estão no cadastro do último. */
export const clientesQueTeve = (contrato: ComPartes): string[] =>
  tudoOQueValeu(contrato, 'clienteId').map(clienteId => clienteId ?? '')
