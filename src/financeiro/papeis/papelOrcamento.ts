/*
 * Prints budget against actual spending for one month, a row per category, with the totals and the
 * revenue goal as highlights. papelOrcamento receives a finished comparison: linhaDaCategoria
 * turns each line into a table row and SITUACOES_DO_ORCAMENTO gives its status a label and a
 * colour. The only ratio worked out here is parteDoTeto, which is exported and also serves the
 * executive summary.
 */
import { mesBr } from '@/data/calendario/textos'
import { dinheiroDoPapel, notaDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { CORES, celulasDeNumeros, linhaDeNumeros, naCor } from '@/data/papel/celulas'
import { negrito } from '@/data/papel/html'
import { notaDosAvisos, percentualDoPapel } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import type { ComparacaoDoOrcamento, LinhaDoOrcamento, SituacaoDoOrcamento } from '../orcamento/compararOrcamento'

/**
 * The Record type requires an entry for each status, so a status added to the type fails to
 * compile until it has a label and a colour here.
 */
const SITUACOES_DO_ORCAMENTO: Record<SituacaoDoOrcamento, { texto: string; cor: string }> = {
  dentro: { texto: 'Dentro', cor: CORES.verde },
  atencao: { texto: 'Atenção', cor: CORES.ambar },
  estourado: { texto: 'ESTOUROU', cor: CORES.vermelho },
  'vai-estourar': { texto: 'No ritmo, estoura', cor: CORES.vermelho },
  'sem-orcamento': { texto: 'Sem teto', cor: CORES.cinza },
}

/** Vazio quando não há teto. */
export const parteDoTeto = (realizado: number, orcado: number): string =>
  orcado > 0 ? `${percentualDoPapel((realizado / orcado) * 100)} do teto` : ''

function linhaDaCategoria(linha: LinhaDoOrcamento): string {
  // The fallback covers a value outside the type at run time; such a line reads "Sem teto" instead
  // of breaking the report.
  const { texto, cor } = SITUACOES_DO_ORCAMENTO[linha.situacao] ?? SITUACOES_DO_ORCAMENTO['sem-orcamento']
  // Percentage and pace are compared with null because zero is a real value there and must print.
  // A budget of zero, in contrast, means no ceiling and becomes a dash.
  const numeros = [
    linha.orcadoCentavos ? dinheiroDoPapel(linha.orcadoCentavos) : '—',
    dinheiroDoPapel(linha.realizadoCentavos),
    linha.pct === null ? '—' : percentualDoPapel(linha.pct),
    linha.ritmoCentavos === null ? '—' : dinheiroDoPapel(linha.ritmoCentavos),
  ]
  // Written by hand because the last cell is centred text, not a number. Name, four numbers and
  // status must follow the order of the headers in papelOrcamento.
  return `<tr><td>${negrito(linha.nome)}</td>${celulasDeNumeros(numeros)}<td class="cen">${naCor(cor, negrito(texto))}</td></tr>`
}

export function papelOrcamento(dados: RecorteDoRelatorio & { comparacao: ComparacaoDoOrcamento }): string {
  const { mes, linhas, totalOrcadoCentavos, totalRealizadoCentavos, receita, avisos } = dados.comparacao
  const orcado = dinheiroDoPapel(totalOrcadoCentavos)
  const realizado = dinheiroDoPapel(totalRealizadoCentavos)
  // A goal that is missing or zero shows a dash and drops the supporting text, so the actual
  // revenue appears only beside a goal.
  const meta = receita.metaCentavos
    ? { valor: dinheiroDoPapel(receita.metaCentavos), apoio: `realizado ${dinheiroDoPapel(receita.realizadoCentavos)}` }
    : { valor: '—' }
  // The last three footer cells stay blank: percentage, pace and status are given per category and
  // are not totalled.
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Categoria' },
      { cabecalho: 'Orçado', alinhamento: 'direita', largura: '13%' },
      { cabecalho: 'Realizado', alinhamento: 'direita', largura: '13%' },
      { cabecalho: '% do teto', alinhamento: 'direita', largura: '10%' },
      { cabecalho: 'Ritmo do mês', alinhamento: 'direita', largura: '13%' },
      { cabecalho: 'Situação', alinhamento: 'centro', largura: '14%' },
    ],
    linhas.map(linhaDaCategoria),
    linhaDeNumeros('Total', orcado, realizado, '', '', ''),
  )
  const sobreORitmo = notaDoPapel(
    '"Ritmo do mês" é a projeção linear do gasto até o fim do mês — só aparece com um terço do mês corrido, para evento único não virar alarme absurdo.',
  )
  // The spending highlight carries its share of the total ceiling: 45000 spent of 60000 gives 75
  // percent. With a total ceiling of zero, parteDoTeto returns an empty string, which also avoids
  // the division.
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-orcamento',
    titulo: 'Orçamento · Orçado × Realizado',
    tituloJanela: 'Orçamento — relatório',
    identificacao: mesBr(mes),
    rodape: 'Regime de competência — o mês do fato gerador',
    destaques: [
      { rotulo: 'Orçado no mês', valor: orcado },
      { rotulo: 'Realizado', valor: realizado, apoio: parteDoTeto(totalRealizadoCentavos, totalOrcadoCentavos) },
      { rotulo: 'Meta de receita', ...meta },
    ],
    corpo: tabela + notaDosAvisos(avisos) + sobreORitmo,
    linhas: linhas.length,
  })
}
