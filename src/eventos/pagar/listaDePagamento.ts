import { horaDoInstante } from '@/data/calendario/fuso'
import { celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import type { PresencaDeEvento } from '@/noites/tipos'
import type { Evento } from '../tipos'
import type { ElegibilidadeDePagamento } from './elegibilidade'

const CABECALHO = 'Nome;CPF;Funcao;Entrada;Saida;ChavePIX;TipoPIX;ValorBRL;Situacao'

function situacao({ saidaEm, saidaJustificada, foraDaEscala }: PresencaDeEvento): string {
  if (saidaEm) return foraDaEscala ? 'EXTRA - CONFERIR' : 'OK'
  return saidaJustificada ? 'SAIDA JUSTIFICADA - CONFERIR' : 'SEM SAIDA - RETIDO'
}

export const montarListaDePagamento = (itens: readonly ElegibilidadeDePagamento[]): string =>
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
        centavosParaCsv(p.diariaCentavos),
        situacao(p),
      ]
        .map(celulaCsv)
        .join(';'),
    ),
  ].join('\n')

export const nomeDaListaDePagamento = ({ localNome, data }: Pick<Evento, 'localNome' | 'data'>): string =>
  `pagamento-${localNome.replace(/\W+/g, '-').toLowerCase()}-${data}.csv`
