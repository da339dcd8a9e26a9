/*
 * Works out which writes bring an account and its complements to an expected total, without
 * performing them. The stored expenses are split into those whose value is held and those still
 * free. What the held ones leave uncovered goes to the first free one, or to a new expense, and
 * the remaining free ones are cancelled. The caller gets either a reason for the block and no
 * writes, or the writes.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { podeMexerNaCompetencia } from '../competenciaFechada'
import { type Despesa, type EscritaDeDespesa, idDoComplementoDaConta, valorEstaPreso } from '../despesa'

type Campos = EscritaDeDespesa['campos']

interface Pedido {
  id: string
  esperada: Campos & { valorCentavos: number }
  base: Despesa | null
  complementos: readonly Despesa[]
  fechadoAte?: string | null
  agora: string
  /** Os pedidos de benefício levados em conta: anotam-se também no que já foi pago. */
  carimbo: string[] | null
  autor: string
  motivoDoCancelamento: string
}

export const camposDoCancelamento = (motivo: string, por: string, em: string): Campos => ({
  status: 'Cancelada',
  canceladaEm: em,
  canceladaPor: por,
  observacao: `Cancelada: ${motivo}`,
})

const DE_VOLTA: Campos = { canceladaEm: null, canceladaPor: null, canceladaPelaCobertura: false }

function mudar(guardada: Despesa, campos: Campos): EscritaDeDespesa[] {
  // Values are compared in serialised form, so lists with equal content count as unchanged; a
  // missing field and null count as different.
  const mudados = Object.entries(campos).filter(
    ([campo, valor]) => JSON.stringify(guardada[campo as keyof Despesa]) !== JSON.stringify(valor),
  )
  return mudados.length ? [{ op: 'mudar', id: guardada.id, campos: Object.fromEntries(mudados) }] : []
}

function escritaDoResto({ id, esperada, base, complementos }: Pedido, livre: Despesa | undefined, resto: number) {
  // A free expense is reused first. Otherwise the account takes its own id if it does not exist
  // yet, or the next complement number: after two complements, the third.
  const destino = livre?.id ?? (base ? idDoComplementoDaConta(id, complementos.length + 1) : id)
  const campos = {
    ...esperada,
    valorCentavos: resto,
    ...(destino !== id && { descricao: `${esperada.descricao} — complemento` }),
  }
  if (!livre) return [{ op: 'criar', id: destino, campos } satisfies EscritaDeDespesa]
  // A cancelled expense taken up again must also lose its cancellation marks, not just change
  // status.
  return mudar(livre, { ...campos, ...(livre.status === 'Cancelada' && DE_VOLTA) })
}

/** O que gravar para a conta e os seus complementos somarem o esperado, sem tocar no valor do que já foi pago. */
export function conciliarDespesaEsperada(pedido: Pedido): {
  travada: { motivo: string } | null
  escritas: EscritaDeDespesa[]
} {
  const { esperada, base, complementos, fechadoAte, agora, carimbo, autor, motivoDoCancelamento } = pedido
  const guardadas = base ? [base, ...complementos] : complementos
  const presas = guardadas.filter(valorEstaPreso)
  const livres = guardadas.filter(despesa => !valorEstaPreso(despesa))
  const preso = presas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // Expected 1,000.00 with 600.00 held leaves 400.00 to place; with 1,200.00 held it gives
  // -200.00, which blocks below.
  const resto = esperada.valorCentavos - preso
  if (resto < 0 && preso > 0) {
    const motivo = `${formatarCentavos(preso)} já foram pagos ou estão no banco, e a linha agora dá ${formatarCentavos(esperada.valorCentavos)}`
    return { travada: { motivo }, escritas: [] }
  }
  // When nothing is left to place, the first free expense is cancelled too. Those already
  // cancelled are skipped, which keeps their original date and author.
  const sobram = livres.slice(resto ? 1 : 0).filter(({ status }) => status !== 'Cancelada')
  const escritas = [
    ...(resto ? escritaDoResto(pedido, livres[0], resto) : []),
    ...sobram.flatMap(despesa => mudar(despesa, camposDoCancelamento(motivoDoCancelamento, autor, agora))),
    ...presas.flatMap(despesa => (carimbo ? mudar(despesa, { pedidosConsiderados: carimbo }) : [])),
  ]
  // Checked after the writes are known, because a closed month blocks only when there is something
  // to change.
  const { motivo } = podeMexerNaCompetencia({ competencia: esperada.dataCompetencia, fechadoAte, acao: 'editar' })
  return motivo && escritas.length ? { travada: { motivo }, escritas: [] } : { travada: null, escritas }
}
