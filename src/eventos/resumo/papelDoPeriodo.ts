/*
 * Builds the printed financial report of a period and holds the sums it shares with other
 * summaries. papelDoPeriodo receives nights with their numbers already worked out, adds them up
 * through totaisDoPeriodo, and lays out highlights, the previous period, daily fees, receivables
 * and the table of nights as HTML for montarPapel. The fee totals arrive ready in razao, while the
 * receivables are worked out here from the invoices through faltaReceberPorNoite.
 */
import { diaBr } from '@/data/calendario/textos'
import {
  colunaADireita,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { NumerosDoEvento } from '../noite/contasDaNoite'
import type { Evento } from '../tipos'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { faltaReceberPorNoite } from './caixa'
import type { RazaoDoPeriodo } from './razao'

export interface NoiteDoPeriodo {
  evento: Evento
  numeros: NumerosDoEvento
}

export interface TotaisDoPeriodo {
  receita: number
  custo: number
  margem: number
  pessoas: number
}

/** O custo de uma noite inclui os materiais dela. */
export const custoDaNoite = ({ custo, materiais }: NumerosDoEvento): number => custo + materiais

/**
 * Starts from zeros, so a period without nights gives zero totals instead of failing in reduce.
 * The margin is summed from each night's own figure, not derived from revenue minus cost.
 */
export const totaisDoPeriodo = (noites: readonly NoiteDoPeriodo[]): TotaisDoPeriodo =>
  noites.reduce(
    (soma, { numeros }) => ({
      receita: soma.receita + numeros.receita,
      custo: soma.custo + custoDaNoite(numeros),
      margem: soma.margem + numeros.margem,
      pessoas: soma.pessoas + numeros.ps.length,
    }),
    { receita: 0, custo: 0, margem: 0, pessoas: 0 },
  )

/**
 * The order must match the cells that papelDoPeriodo writes in each row; adding or moving a column
 * means changing both.
 */
const COLUNAS = [
  { cabecalho: 'Noite' },
  { cabecalho: 'Casa' },
  colunaADireita('Equipe'),
  colunaADireita('Receita'),
  colunaADireita('Custo'),
  colunaADireita('Margem'),
  { cabecalho: 'Situação' },
]

const COLUNAS_DE_VALOR = [{ cabecalho: '' }, colunaADireita('Valor')]
/**
 * Takes label and centavos pairs. Labels are escaped here, so callers pass plain text, not markup.
 */
const tabelaDeValores = (linhas: readonly (readonly [string, number])[]): string =>
  tabelaDoPapel(
    COLUNAS_DE_VALOR,
    linhas.map(
      ([rotulo, centavos]) =>
        `<tr><td>${escaparHtml(rotulo)}</td><td class="dir">${dinheiroDoPapel(centavos)}</td></tr>`,
    ),
  )

interface PapelDoPeriodo {
  marca: MarcaDoPapel
  de: string
  ate: string
  noites: readonly NoiteDoPeriodo[]
  /** O período do mesmo tamanho, logo antes. */
  anterior: (TotaisDoPeriodo & { de: string; ate: string }) | null
  razao: RazaoDoPeriodo
  faturas: readonly FaturaDeEvento[]
}

export function papelDoPeriodo({ marca, de, ate, noites, anterior, razao, faturas }: PapelDoPeriodo): string {
  const { receita, margem, pessoas } = totaisDoPeriodo(noites)
  // Oldest night first. toSorted returns a new array, which leaves the caller's readonly list as
  // it was.
  const emOrdem = noites.toSorted((a, b) => (a.evento.data < b.evento.data ? -1 : 1))
  const linhas = emOrdem.map(({ evento, numeros }) => {
    const { localNome, nome, data, assinaturaLocal, encerradoEm, status } = evento
    // The signature wins over everything else. Without it, a night that has ended, by date or by
    // status, reads "sem aceite", and one still running reads "em aberto".
    const situacao = assinaturaLocal ? 'assinado' : encerradoEm || status === 'Encerrado' ? 'sem aceite' : 'em aberto'
    // An empty house or event name is left out together with its separator.
    const casa = [localNome, nome].filter(Boolean).join(' · ')
    // House and event names are typed text and go through escaparHtml; situacao needs no escaping
    // because it is one of three fixed words.
    return `<tr><td>${escaparHtml(diaBr(data))}</td><td>${escaparHtml(casa)}</td><td class="dir">${numeros.ps.length}</td><td class="dir">${dinheiroDoPapel(numeros.receita)}</td><td class="dir">${dinheiroDoPapel(custoDaNoite(numeros))}</td><td class="dir">${dinheiroDoPapel(numeros.margem)}</td><td>${situacao}</td></tr>`
  })
  const falta = faltaReceberPorNoite(faturas)
  // Splits the receivables by whether the house signed, so each night counts in exactly one of the
  // two calls. A night without an issued or paid invoice is missing from the map and counts its
  // full revenue. The ?? keeps a mapped 0, so a night already paid adds nothing; with || it would
  // be counted in full again. For a revenue of 133630 with 50000 paid, the night adds 83630.
  const receber = (comAceite: boolean) =>
    noites.reduce(
      (soma, { evento, numeros }) =>
        !!evento.assinaturaLocal === comAceite ? soma + (falta.get(evento.id) ?? numeros.receita) : soma,
      0,
    )
  return montarPapel({
    relatorio: 'financeiro-eventos',
    marca,
    titulo: 'Financeiro dos eventos',
    identificacao: `${diaBr(de)} a ${diaBr(ate)}`,
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Receita', valor: dinheiroDoPapel(receita) },
        { rotulo: 'Margem', valor: dinheiroDoPapel(margem) },
        { rotulo: 'Pessoas', valor: String(pessoas) },
      ]),
      anterior
        ? secaoDoPapel(
            `Período anterior — ${diaBr(anterior.de)} a ${diaBr(anterior.ate)}`,
            tabelaDeValores([
              ['Receita', anterior.receita],
              ['Margem', anterior.margem],
            ]),
          )
        : '',
      secaoDoPapel(
        'Diárias',
        tabelaDeValores([
          ['Pendentes', razao.pendente],
          ['Retidas, sem saída registrada', razao.retido],
          ['No banco', razao.emRemessa],
          ['Pagas', razao.pago],
          ['Total', razao.total],
        ]),
      ),
      secaoDoPapel(
        'A receber das casas',
        tabelaDeValores([
          ['Liberado, com o termo assinado', receber(true)],
          ['Pendente, sem o aceite da casa', receber(false)],
        ]),
      ),
      secaoDoPapel('Noites', tabelaDoPapel(COLUNAS, linhas)),
    ].join(''),
    densidade: densidadePelasLinhas(noites.length),
    tituloJanela: `Financeiro dos eventos — ${diaBr(de)} a ${diaBr(ate)}`,
  })
}
