import type { CamposLembrados } from '@nuvem/comum/anteriores'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type ComPassado, naData, tudoOQueValeu } from '@/data/passado/passado'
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

/** A cobrança a mais também se faz, num mês aberto, a quem o contrato já não é: dela, o que nele muda já não muda nada. */
export const deQuemNaoOTem = (contrato: ComPartes, { competencia, clienteId, adicional }: DeQuemSeCobra): boolean =>
  !!adicional && !!clienteId && contratoNoMes(contrato, competencia).clienteId !== clienteId

/** O contrato para esta fatura: como é no mês dela ou, a quem já não o tem, como era no último mês em que o teve. */
export function contratoDaFatura<C extends ComPartes & ComPassado>(contrato: C, fatura: DeQuemSeCobra): C {
  const { competencia = '', clienteId } = fatura
  const ultimoDele = deQuemNaoOTem(contrato, fatura)
    ? contrato.anteriores?.findLast(
        ({ ate }) => ate < competencia && contratoNoMes(contrato, ate).clienteId === clienteId,
      )
    : null
  return contratoNoMes(contrato, ultimoDele?.ate ?? competencia)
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

/**
 * A cobrança a mais fez-se a quem então se servia: o contrato que depois passa a outro não a leva, a não ser que nunca tenha sido dele.
 * A que diz um posto vai com o posto (`cobrancaComOPosto`).
 */
export const ficaComQuemOTeve = (contrato: ComPartes & ComPassado, fatura: DeQuemSeCobra): boolean =>
  deQuemNaoOTem(contrato, fatura) && !recusaDeOutroCliente(contrato, fatura)

/** O de agora, e os de antes: os postos que mudaram com o contrato estão no cadastro do último. */
export const clientesQueTeve = (contrato: ComPartes): string[] =>
  tudoOQueValeu(contrato, 'clienteId').map(clienteId => clienteId ?? '')
