import { faturaCancelada, faturaEmitidaOuPaga, faturaPaga } from '@/data/empresa/faturas'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { Fatura, NotaDeCredito, Recebimento } from '../tipos'
import { comoLista, ehNumero, paraCentavos } from './leitura'
import { retencoesDaFatura } from './retencoesDaFatura'

export const brutoDaFatura = ({ retencoes, valorCentavos }: Fatura): number =>
  paraCentavos(ehNumero(retencoes?.brutoCentavos) ? retencoes?.brutoCentavos : valorCentavos)

/** O que conta na receita: também a que se pagou antes de emitida, porque o serviço já se prestou. */
export const brutoSeFaturada = (fatura: Fatura): number => (faturaEmitidaOuPaga(fatura) ? brutoDaFatura(fatura) : 0)

export const notasDeCreditoAtivas = (fatura: Fatura): NotaDeCredito[] =>
  comoLista(fatura.notasCredito).filter(nota => !nota.cancelada)

const somaDosCreditos = (notas: readonly NotaDeCredito[]): number =>
  notas.reduce((soma, nota) => soma + inteiroPositivo(nota.valorCentavos), 0)

export const creditoDaFatura = (fatura: Fatura): number => somaDosCreditos(notasDeCreditoAtivas(fatura))

/** O que não diz quando foi dado conta como posterior. */
export const creditoDepoisDe = (fatura: Fatura, instante: string): number =>
  somaDosCreditos(notasDeCreditoAtivas(fatura).filter(({ em }) => !(Date.parse(em) <= Date.parse(instante))))

/** Tudo o que o cliente deve por ela, já sem retenções, desconto e notas de crédito. */
export function liquidoDaFatura(fatura: Fatura): number {
  const semRetencoes = retencoesDaFatura(fatura)?.liquidoCentavos
  const partida = ehNumero(semRetencoes) ? paraCentavos(semRetencoes) : brutoDaFatura(fatura)
  return Math.max(0, partida - inteiroPositivo(fatura.descontoCentavos) - creditoDaFatura(fatura))
}

/** A antiga, ou importada já paga, não tem a lista: o recebimento sai dos campos dela. */
export function recebimentosDaFatura(fatura: Fatura): readonly Recebimento[] {
  const lista = comoLista(fatura.recebimentos)
  const valorCentavos = paraCentavos(fatura.valorPagoCentavos)
  if (lista.length || valorCentavos <= 0 || !fatura.dataPagamento) return lista
  return [
    {
      em: fatura.dataPagamento,
      valorCentavos,
      encargosCentavos: paraCentavos(fatura.jurosCentavos) + paraCentavos(fatura.multaCentavos),
      forma: fatura.formaPagamento || null,
      contaBancariaId: fatura.contaBancariaId || null,
    },
  ]
}

/** Juros e multa não abatem a dívida. */
export const principalDoRecebimento = ({ valorCentavos, encargosCentavos }: Recebimento): number =>
  Math.max(0, paraCentavos(valorCentavos) - inteiroPositivo(encargosCentavos))

export const principalRecebido = (fatura: Fatura): number =>
  recebimentosDaFatura(fatura).reduce((soma, um) => soma + principalDoRecebimento(um), 0)

export const recebidoDaFatura = (fatura: Fatura): number =>
  recebimentosDaFatura(fatura).reduce((soma, um) => soma + paraCentavos(um.valorCentavos), 0)

/** Pela retenção da nota. O que o cliente ainda vai pagar diz `saldoEmAbertoDaFatura`. */
export const saldoDaFatura = (fatura: Fatura): number =>
  faturaCancelada(fatura) || faturaPaga(fatura) ? 0 : Math.max(0, liquidoDaFatura(fatura) - principalRecebido(fatura))

export const resumoDoDinheiroDaFatura = (fatura: Fatura) => ({
  brutoCentavos: brutoDaFatura(fatura),
  retidoCentavos: paraCentavos(retencoesDaFatura(fatura)?.totalRetidoCentavos),
  descontoCentavos: paraCentavos(fatura.descontoCentavos),
  creditoCentavos: creditoDaFatura(fatura),
  liquidoCentavos: liquidoDaFatura(fatura),
  recebidoCentavos: recebidoDaFatura(fatura),
  saldoCentavos: saldoDaFatura(fatura),
})

export const itensDeRetencao = (fatura: Fatura) =>
  comoLista(retencoesDaFatura(fatura)?.itens)
    .map(item => ({
      rotulo: item.rotulo || 'Retenção',
      pct: ehNumero(item.pct) ? Number(item.pct) : null,
      centavos: inteiroPositivo(item.valorCentavos),
      ehCredito: !!item.ehCredito,
    }))
    .filter(item => item.centavos > 0)

export const notasDeCreditoParaExibir = (fatura: Fatura) =>
  notasDeCreditoAtivas(fatura).map(nota => ({
    seq: Number(nota.seq) || 0,
    em: nota.em ?? '',
    por: nota.por ?? '',
    motivo: nota.motivo ?? '',
    descricao: nota.descricao ?? '',
    competencia: nota.competencia ?? '',
    centavos: inteiroPositivo(nota.valorCentavos),
  }))
