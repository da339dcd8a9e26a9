/*
 * Finds what an earlier launch of this payroll left in the books and today's calculation no longer
 * contains. The leftovers are split by cause: benefits now paid by a purchase order go to
 * contasDaFolhaACancelar, and the others become messages for whoever launches. Nothing is
 * cancelled here; the caller receives the list.
 */
import { contasDaFolhaACancelar } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import type { Dia } from '@/data/calendario/dias'
import { type Despesa, idSemComplemento } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { FolhaFechada } from '../folhaFechada'
import { contasDaFolha } from './folhaNosLivros'
import { type PonteDaFolha, ponteDaFolha } from './ponteDaFolha'

interface Pedido {
  fechada: FolhaFechada
  ponte: PonteDaFolha
  guardadas: readonly Despesa[]
  hoje: Dia
  fechadoAte?: string | null
}

export const valeNaoCancelado = (valorCentavos: number, motivo: string): string =>
  `Linha de benefício da folha (${formatarCentavos(valorCentavos)}) que o pedido de compra agora paga não pôde ser cancelada: ${motivo} Acerto manual com o financeiro — o mesmo vale não pode ser pago duas vezes.`

const saiuDaFolha = ({ descricao, valorCentavos }: Despesa) =>
  `${descricao}: foi lançada antes (${formatarCentavos(valorCentavos)}) e não está mais nesta folha. Continua no Contas a Pagar — acerto manual com o financeiro, ou o custo conta duas vezes.`

/**
 * O que esta folha lançou antes e hoje não lança mais. O vale que passou ao pedido de compra se cancela; o resto, como
 * o posto que ficou vazio numa reabertura, é dito a quem lança.
 */
export function sobrasDaPonte({ fechada, ponte, guardadas, hoje, fechadoAte }: Pedido) {
  const idsDe = ({ despesas }: PonteDaFolha) => new Set(despesas.map(({ id }) => id))
  const manter = idsDe(ponte)
  // The same payroll calculated as if no order existed. An id present here and missing from the
  // current bridge vanished because of the coverage; one missing from both, such as that of an
  // emptied post, left the payroll itself.
  const semCobertura = idsDe(ponteDaFolha({ fechada }))
  // The id is compared without its complement, so a complementary account stays as long as its
  // base account does.
  const sobras = contasDaFolha(fechada, guardadas).filter(({ id }) => !manter.has(idSemComplemento(id)))
  const eraVale = ({ id }: Despesa) => semCobertura.has(idSemComplemento(id))
  const { cancelar, travadas } = contasDaFolhaACancelar(sobras.filter(eraVale), { manter, hoje, fechadoAte })
  return {
    cancelar,
    travadas: [
      ...travadas.map(({ valorCentavos, motivo }) => valeNaoCancelado(valorCentavos, motivo)),
      ...sobras.filter(sobra => !eraVale(sobra)).map(saiuDaFolha),
    ],
  }
}
