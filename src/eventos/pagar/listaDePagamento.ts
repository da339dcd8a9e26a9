/*
 * Builds the semicolon-separated sheet used to pay nightly rates by hand: a header, then one row
 * per eligibility item in the order received. The amount is the net value from the receipt preview
 * when there is one, otherwise the full rate. The last column tells the payer whether to pay, to
 * skip or to check first.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { oQueConferir } from '../pagamentoDaPresenca'
import { chaveEOutroCpf } from '../prestadores/pixDoPrestador'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import type { ElegibilidadeDePagamento } from './elegibilidade'
import type { PreviaDoRecibo } from './servidor/gerarRemessaDeDiarias.funcao'

const CABECALHO = 'Nome;CPF;Funcao;Entrada;Saida;ChavePIX;TipoPIX;ValorBRL;Situacao'

/**
 * The first match wins, so the payment state outranks every doubt: a paid presence with no exit
 * reads JA PAGO, not SEM SAIDA.
 */
function situacao(
  presenca: PresencaDeEvento,
  prestador: ElegibilidadeDePagamento['prestador'],
  recibo: PreviaDoRecibo,
): string {
  const { saidaEm, saidaJustificada, foraDaEscala, pagamento } = presenca
  // Quem paga por esta lista paga à mão: um "OK" pagaria outra vez.
  if (pagamento === 'pago') return 'JA PAGO'
  if (pagamento === 'em_remessa') return 'JA NA REMESSA'
  if (!saidaEm && !saidaJustificada) return 'SEM SAIDA - RETIDO'
  if (recibo?.bloqueadas[presenca.id]) return 'RECIBO PENDENTE - CONFERIR'
  if (prestador && chaveEOutroCpf(prestador)) return 'PIX DE OUTRO CPF - CONFERIR'
  if (saidaJustificada && !saidaEm) return 'SAIDA JUSTIFICADA - CONFERIR'
  if (foraDaEscala) return 'EXTRA - CONFERIR'
  return oQueConferir(presenca).length ? 'CHEGOU DEPOIS - CONFERIR' : 'OK'
}

/** Com o recibo, cada um recebe por ela o que receberia pelo arquivo do banco: a diária, menos o INSS. */
export const montarListaDePagamento = (
  itens: readonly ElegibilidadeDePagamento[],
  recibo: PreviaDoRecibo = null,
): string =>
  [
    CABECALHO,
    ...itens.map(({ presenca: p, prestador, pix }) =>
      [
        p.prestadorNome,
        p.cpf,
        p.funcao,
        horaDoInstante(p.entradaEm),
        horaDoInstante(p.saidaEm),
        pix,
        prestador?.pixTipo,
        centavosParaCsv(recibo?.porPresenca[p.id]?.liquidoCentavos ?? p.diariaCentavos),
        situacao(p, prestador, recibo),
      ]
        .map(celulaCsv)
        .join(';'),
    ),
  ].join('\n')

/**
 * \W knows ASCII letters only, so accented ones become hyphens too: 'Espaço Zé' on 2026-03-14
 * gives pagamento-espa-o-z--2026-03-14.csv.
 */
export const nomeDaListaDePagamento = ({ localNome, data }: Pick<Evento, 'localNome' | 'data'>): string =>
  `pagamento-${localNome.replace(/\W+/g, '-').toLowerCase()}-${data}.csv`
