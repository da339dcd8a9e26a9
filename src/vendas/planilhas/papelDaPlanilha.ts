/*
 * Builds the printable HTML of a cost sheet in two pages: people and charges first, then supplies,
 * price and notes. The sections pick their rows out of `calculo.linhas` by id prefix, so those ids
 * must stay in step with `calcularPlanilha`. Text typed by users goes through `e` before it is
 * placed in table cells and notes, because the helpers insert what they receive as it is.
 */
import {
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import { anexoConhecido, explicacaoDoAnexo, pctDoGrupo } from '../precos/encargosGrupos'
import { type CalculoDaPlanilha, calcularPlanilha, type LinhaDoCalculo, remuneracaoDaFuncao } from './planilhaCusto'
import type { PlanilhaDeCusto } from './tipos'

const RODAPE =
  'Composição de custo elaborada conforme a estrutura de encargos usual do setor (Grupos A, B, C e D). Os tributos sobre o faturamento estão calculados por dentro do preço.'

/**
 * Only undefined leaves the cell blank; 0 is still written as a percentage.
 */
const pct = (valor: number | undefined) => (valor === undefined ? '' : pctDoGrupo(valor))
/** Um desconto sai entre parênteses, sem o sinal. */
const valor = (centavos: number) => (centavos < 0 ? `(${dinheiroDoPapel(-centavos)})` : dinheiroDoPapel(centavos))

/**
 * Inserts its text as HTML without escaping, which lets `emNegrito` pass its tags through. Callers
 * must escape anything typed by a user.
 */
const celulaDireita = (texto: string) => `<td class="dir">${texto}</td>`
/**
 * Empty text stays empty, so a blank percentage does not produce an empty bold tag.
 */
const emNegrito = (texto: string) => (texto ? `<b>${texto}</b>` : '')

/**
 * The label is escaped before it is made bold; the other way round, the bold tags would be printed
 * as text.
 */
const linhaComPct = ({ rotulo, pct: percentual, centavos }: Omit<LinhaDoCalculo, 'id' | 'nivel'>, forte = false) => {
  const escrever = forte ? emNegrito : (texto: string) => texto
  return `<tr><td>${escrever(e(rotulo))}</td>${celulaDireita(escrever(pct(percentual)))}${celulaDireita(escrever(valor(centavos)))}</tr>`
}

/**
 * `colunas` is how many columns the label spans. Together with the number of cells it must equal
 * the table's width: 6 + 1 for the seven columns of the remuneration.
 */
const rodapeDaTabela = (rotulo: string, colunas: number, ...celulas: string[]) =>
  `<tr><td colspan="${colunas}">${rotulo}</td>${celulas.map(celulaDireita).join('')}</tr>`

function secaoDaRemuneracao({ funcoes = [] }: PlanilhaDeCusto, { remuneracaoCentavos }: CalculoDaPlanilha) {
  // Each row's total comes from `remuneracaoDaFuncao`, the same function that `calcularPlanilha`
  // sums, so the rows add up to the footer. The first piece opens the `tr` and the last one closes
  // it.
  const linhas = funcoes.map(funcao => {
    const { salarioCentavos = 0, adicionalCentavos } = funcao
    return [
      `<tr><td>${e(funcao.funcao)}</td><td>${e(funcao.turno || '—')}</td><td>${e(funcao.cargaHoraria || '—')}</td>`,
      `<td class="cen">${e(funcao.quantidade)}</td>`,
      celulaDireita(dinheiroDoPapel(salarioCentavos)),
      celulaDireita(adicionalCentavos ? dinheiroDoPapel(adicionalCentavos) : '—'),
      `${celulaDireita(emNegrito(dinheiroDoPapel(remuneracaoDaFuncao(funcao))))}</tr>`,
    ].join('')
  })
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Função' },
      { cabecalho: 'Turno' },
      { cabecalho: 'Jornada' },
      { cabecalho: 'Qtd', alinhamento: 'centro' },
      { cabecalho: 'Salário', alinhamento: 'direita' },
      { cabecalho: 'Adicional', alinhamento: 'direita' },
      { cabecalho: 'Total', alinhamento: 'direita' },
    ],
    linhas,
    rodapeDaTabela('Total da remuneração', 6, dinheiroDoPapel(remuneracaoCentavos)),
  )
  return secaoDoPapel('Remuneração', tabela)
}

const COLUNAS_COM_PCT = [
  { cabecalho: 'Item' },
  { cabecalho: '%', alinhamento: 'direita', largura: '14%' },
  { cabecalho: 'Valor', alinhamento: 'direita', largura: '20%' },
] as const

function secaoDosEncargos({ linhas, encargosCentavos }: CalculoDaPlanilha) {
  // Matches a group ("ga") and its details ("ga-inss"), but leaves out "enc-total", which goes to
  // the footer. The order of the calculation is kept, so details come before their group's bold
  // total.
  const dosGrupos = linhas
    .filter(({ id }) => /^g[abcd](-|$)/.test(id))
    .map(linha => linhaComPct(linha, linha.nivel === 1))
  const total = linhas.find(({ id }) => id === 'enc-total')
  const rodape = rodapeDaTabela('Total dos encargos', 1, pct(total?.pct), dinheiroDoPapel(encargosCentavos))
  return secaoDoPapel('Encargos sociais', tabelaDoPapel(COLUNAS_COM_PCT, dosGrupos, rodape))
}

/**
 * Indented rows only explain the net amount above them and are not part of the footer's sum twice.
 * With no supplies the whole section is left out instead of printing an empty table.
 */
function secaoDosInsumos({ linhas, insumosCentavos }: CalculoDaPlanilha) {
  const dosInsumos = linhas
    .filter(({ id }) => id.startsWith('i-'))
    .map(({ nivel, rotulo, centavos }) => {
      const estilo = nivel === 2 ? ' style="padding-left:18px;color:#64748b"' : ''
      return `<tr><td${estilo}>${e(rotulo)}</td>${celulaDireita(valor(centavos))}</tr>`
    })
  if (!dosInsumos.length) return ''
  const tabela = tabelaDoPapel(
    [{ cabecalho: 'Item' }, { cabecalho: 'Valor', alinhamento: 'direita', largura: '24%' }],
    dosInsumos,
    rodapeDaTabela('Total de insumos e benefícios', 1, dinheiroDoPapel(insumosCentavos)),
  )
  return secaoDoPapel('Insumos e benefícios', tabela)
}

function secaoDoPreco({ linhas, custoTotalCentavos, totalCentavos }: CalculoDaPlanilha) {
  const doPreco = linhas.filter(({ id }) => id.startsWith('c-') || id === 'imposto').map(linha => linhaComPct(linha))
  // The cost opens the table without a percentage, so that the rows below it lead from cost to the
  // footer's price.
  const custo = linhaComPct({ rotulo: 'Remuneração + encargos + insumos', centavos: custoTotalCentavos })
  const rodape = rodapeDaTabela('Total geral', 2, dinheiroDoPapel(totalCentavos))
  return secaoDoPapel('Administração e impostos', tabelaDoPapel(COLUNAS_COM_PCT, [custo, ...doPreco], rodape))
}

function notas({ simplesNacional, anexoSimples, observacao }: PlanilhaDeCusto) {
  const doSimples = simplesNacional
    ? notaDoPapel(
        `<b>Empresa optante pelo Simples Nacional — anexo ${e(anexoConhecido(anexoSimples))}.</b> ${e(explicacaoDoAnexo(anexoSimples))}`,
        'ok',
      )
    : ''
  // Escaping comes before the line breaks are replaced, otherwise the inserted `br` tags would be
  // escaped too. An observation made of blanks alone prints no note.
  return doSimples + (observacao?.trim() ? notaDoPapel(e(observacao).replaceAll('\n', '<br/>')) : '')
}

/** Duas folhas para o cliente: a gente e os encargos; os insumos, os tributos e o preço. */
export function papelDaPlanilha(
  planilha: PlanilhaDeCusto,
  marca: Papel['marca'],
  calculo: CalculoDaPlanilha = calcularPlanilha(planilha),
): string {
  // `calculo` may be passed by a caller that already has it, as the list page does; when omitted,
  // it is worked out from the sheet.
  const destaques = destaquesDoPapel([
    { rotulo: 'Total mensal', valor: dinheiroDoPapel(calculo.totalCentavos) },
    { rotulo: 'Postos', valor: String(calculo.pessoas), apoio: 'pessoas' },
    { rotulo: 'Por pessoa', valor: dinheiroDoPapel(calculo.porPessoaCentavos), apoio: 'mensal' },
  ])
  const primeira = destaques + secaoDaRemuneracao(planilha, calculo) + secaoDosEncargos(calculo)
  const segunda = secaoDosInsumos(calculo) + secaoDoPreco(calculo) + notas(planilha)
  // Only detail rows are counted, together with one row per function, to choose the density: 3
  // functions and 12 details give 15.
  const detalhes = calculo.linhas.filter(({ nivel }) => nivel === 2).length
  return montarPapel({
    relatorio: 'planilha-custo',
    marca,
    titulo: 'Planilha de custo',
    identificacao: planilha.titulo,
    selo: { texto: planilha.status },
    corpo: primeira,
    paginas: [primeira, segunda],
    tituloJanela: `Planilha de custo — ${planilha.titulo}`,
    densidade: densidadePelasLinhas((planilha.funcoes?.length ?? 0) + detalhes),
    rodape: RODAPE,
  })
}
