/*
 * Builds the printable payslip as HTML, in two copies that differ only in the note at the top. The
 * body is put together once from small functions that each write one section, with the optional
 * ones giving empty text when there is nothing to say, and montarPapel wraps it with brand, title
 * and footer. Amounts stay in centavos until they are written. The earnings and deductions are
 * also computed once, since they feed both the table and the choice of density.
 */
import { competenciaPorExtenso, quantidadeComNome } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { emLista } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { basesDoInssEDoFgts, basesDoResultado, explicacaoDoIrrf } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { ondeMaisSaiuOInss, totalDeProventos } from './contrachequeDoMes'
import { AINDA_E_PREVIA, type DadosDoHolerite } from './holeritesDaPrevia'
import { type LinhaDoDemonstrativo, linhasDoDemonstrativo } from './linhasDoDemonstrativo'

/** O que o papel tem além das verbas, em linhas, para escolher a densidade. */
const LINHAS_FIXAS = 6
const ESTILO =
  '.dados .ref{color:#64748b;font-size:.85em}.dados .liquido{font-size:1.35em;font-weight:800;line-height:1}.dados td.dir+td:not(.dir),.dados th.dir+th:not(.dir){padding-left:6mm}'

/**
 * classe is glued to dir, so it needs its leading space: ' liquido' gives two classes, while
 * 'liquido' would give dirliquido and lose both styles.
 */
const valor = (centavos: number, classe = '') => `<td class="dir${classe}">${dinheiroDoPapel(centavos)}</td>`

function colaborador({ func, postoNome }: DadosDoHolerite): string {
  const celulas = [
    `<b>${escaparHtml(func.nome)}</b>${letraMiuda(func.matricula && `matrícula ${func.matricula}`)}`,
    escaparHtml(func.cargo || '—'),
    dataDoPapel(func.admissao),
    escaparHtml(postoNome || '—'),
  ]
  const colunas = ['Nome', 'Cargo', 'Admissão', 'Posto'].map(cabecalho => ({ cabecalho }))
  return tabelaDoPapel(colunas, [`<tr><td>${celulas.join('</td><td>')}</td></tr>`])
}

/**
 * The side with no item still yields three cells, or the row would lose its six columns. With 5
 * earnings and 2 deductions, rows 3 to 5 have an empty right half.
 */
const meiaLinha = (linha: LinhaDoDemonstrativo | undefined): string =>
  linha
    ? `<td>${escaparHtml(linha.descricao)}</td><td class="ref">${escaparHtml(linha.referencia)}</td>${valor(linha.centavos)}`
    : '<td></td><td></td><td class="dir"></td>'

function verbas(r: ResultadoDaFolha, { proventos, descontos }: ReturnType<typeof linhasDoDemonstrativo>): string {
  // Each heading opens three columns, six in all; 26% + 11% twice takes 74% of the width and
  // leaves 26% for the two value columns. The total row matches them with its two colspans. Both
  // totals come from r, not from adding up the rows shown.
  return tabelaDoPapel(
    ['Proventos', 'Descontos'].flatMap(cabecalho => [
      { cabecalho, largura: '26%' },
      { cabecalho: 'Ref.', largura: '11%' },
      { cabecalho: 'Valor', alinhamento: 'direita' as const },
    ]),
    Array.from(
      { length: Math.max(proventos.length, descontos.length) },
      (_, i) => `<tr>${meiaLinha(proventos[i])}${meiaLinha(descontos[i])}</tr>`,
    ),
    `<tr><td colspan="2">Total de proventos</td>${valor(totalDeProventos(r))}<td colspan="2">Total de descontos</td>${valor(r.descontos)}</tr>`,
  )
}

function basesELiquido(r: ResultadoDaFolha): string {
  const { inss, fgts } = basesDoInssEDoFgts(r)
  // Same order as the headings below, with the net pay added last. The arrow matters: passing
  // valor straight to map would hand it the index as classe.
  const bases = [inss, fgts, r.fgts, basesDoResultado(r).irrf].map(centavos => valor(centavos)).join('')
  return tabelaDoPapel(
    ['Base do INSS', 'Base do FGTS', 'FGTS do mês', 'Base do IRRF', 'LÍQUIDO A RECEBER'].map(cabecalho => ({
      cabecalho,
      alinhamento: 'direita',
    })),
    [`<tr>${bases}${valor(r.liquido, ' liquido')}</tr>`],
  )
}

function notaDasFerias({ ferias, avosPagos }: ResultadoDaFolha): string {
  if (!ferias?.recibos.length) return ''
  const periodos = ferias.recibos.map(
    ({ inicio, fim, diasNoMes }) =>
      `${dataDoPapel(inicio)} a ${dataDoPapel(fim)} (${quantidadeComNome(diasNoMes, 'dia', 'dias')} neste mês)`,
  )
  const liquidos = ferias.recibos.map(({ liquidoCentavos }) => dinheiroDoPapel(liquidoCentavos))
  return `Férias: ${periodos.join('; ')} — pagas no recibo de férias, à parte (líquido ${liquidos.join(' + ')}). Este holerite paga ${avosPagos}/30 de salário.`
}

function notas({ r, explicacaoNoturno, explicacaoExtra }: DadosDoHolerite): string {
  // The holiday note and the INSS texts share one div, while each of the other notes gets its own.
  // Escaping is applied to the finished text, so what is joined here must be plain text, not
  // markup.
  const doInss = [notaDasFerias(r), ...ondeMaisSaiuOInss(r)].filter(Boolean).join(' ')
  const textos = [doInss, explicacaoNoturno, explicacaoExtra, explicacaoDoIrrf(r)].filter(Boolean)
  return textos.length ? notaDoPapel(textos.map(texto => `<div>${escaparHtml(texto)}</div>`).join('')) : ''
}

/**
 * Starts with a colon because it is joined straight to the last word of the declaration; a single
 * payment date, or none known, adds nothing.
 */
const emQueDias = ({ partesDoPagamento: partes }: DadosDoHolerite): string =>
  partes.length > 1
    ? `: ${emLista(partes.map(({ em, centavos }) => `${dinheiroDoPapel(centavos)} em ${dataDoPapel(em)}`))}`
    : ''

/** O holerite em duas vias, cada uma na sua folha. */
export function demonstrativoDePagamento(dados: DadosDoHolerite, marca: MarcaDoPapel, relatorio = 'holerite'): string {
  const { func, r, congelado } = dados
  const empresa = dados.empresa?.nome || marca.empresa
  // Without a CNPJ this is falsy, and then the brand's own sublinha stays and the footer drops its
  // company prefix.
  const cnpj = dados.empresa?.cnpj && `CNPJ ${formatarCnpj(dados.empresa.cnpj)}`
  const mes = competenciaPorExtenso(dados.competencia)
  const linhas = linhasDoDemonstrativo(r, dados)
  const corpo = [
    congelado ? '' : notaDoPapel(AINDA_E_PREVIA, 'atencao'),
    secaoDoPapel('Colaborador', colaborador(dados)),
    secaoDoPapel('Verbas', verbas(r, linhas)),
    secaoDoPapel('Bases e líquido', basesELiquido(r)),
    notas(dados),
    notaDoPapel(
      `Declaro ter recebido a importância líquida de <b>${dinheiroDoPapel(r.liquido)}</b> referente ao pagamento de ${escaparHtml(mes)}, conforme discriminado acima${emQueDias(dados)}.`,
    ),
    assinaturasDoPapel([
      { nome: func.nome, dicaVazio: func.cargo || 'Colaborador' },
      { nome: empresa, dicaVazio: 'Empregador' },
    ]),
  ].join('')
  const via = (numero: string, deQuem: string) =>
    notaDoPapel(
      `<b>${numero} via — ${deQuem}.</b> O art. 464 da CLT exige recibo assinado pelo empregado; a via da empresa é a que prova o pagamento.`,
    ) + corpo
  const primeira = via('1ª', 'Colaborador')
  // empresa comes after the spread of marca so that the payslip's company replaces the brand's.
  // Density counts both columns though they print side by side: 5 earnings, 2 deductions and the 6
  // fixed lines make 13.
  return montarPapel({
    relatorio,
    marca: { ...marca, empresa, ...(cnpj && { sublinha: cnpj }) },
    titulo: 'Demonstrativo de pagamento',
    identificacao: mes,
    selo: { texto: 'Duas vias' },
    corpo: primeira,
    paginas: [primeira, via('2ª', 'Empresa')],
    vias: true,
    tituloJanela: `Holerite ${dados.competencia} — ${func.nome}`,
    densidade: densidadePelasLinhas(linhas.proventos.length + linhas.descontos.length + LINHAS_FIXAS),
    estiloExtra: ESTILO,
    rodape: `${cnpj ? escaparHtml(`${empresa} — ${cnpj}. `) : ''}Demonstrativo emitido conforme o art. 464 da CLT.`,
  })
}
