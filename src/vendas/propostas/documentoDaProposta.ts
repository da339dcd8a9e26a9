/*
 * Builds the HTML of the printed proposal from the document data and the price result. The local
 * builders each return a piece of HTML, or an empty text when their content is missing or hidden.
 * The main function resolves the texts once, hands that same object to the sections that need it,
 * and joins the pieces in reading order before montarPapel wraps them in the page. Amounts stay in
 * centavos until dinheiroDoPapel writes them.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml as e, textoEmHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import { formatarPercentual } from '@/data/texto/numeros'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { ResultadoDoPreco } from '../precos/tipos'
import { validaAte, valoresDosCampos } from './campos'
import { funcoesDaProposta } from './funcoes'
import { composicaoDoPreco, foraDosPostos, postosDaLinha, totalMensalDaProposta } from './numerosDaProposta'
import {
  condicoesComerciais,
  lista,
  paragrafo,
  secao,
  secaoDaConvencao,
  secaoDaEstrutura,
  secaoDaFuncao,
  secaoDaRemuneracao,
  secaoDoArmamento,
  secaoDoDimensionamento,
  secaoValorPorAno,
} from './secoesDoDocumento'
import { textosDaProposta } from './textosDaProposta'
import type { DadosDoDocumento, IndicadoresMedidos, ParDoBloco, TextosDaProposta } from './tipos'

/**
 * colunas is how many columns the label spans, leaving the last for the amount: 3 in the
 * four-column table of escopo. A wrong count would push the amount out of its column.
 */
const linhaDoTotal = (rotulo: string, colunas: number, centavos: number): string =>
  `<tr><td colspan="${colunas}">${rotulo}</td><td class="dir">${dinheiroDoPapel(centavos)}</td></tr>`

/** Cada posto pelo preço cheio; o desconto é do contrato, e vem antes do total. */
function escopo(dados: DadosDoDocumento, resultado: ResultadoDoPreco): string {
  const { linhas } = resultado
  if (!linhas.length) return ''
  // Empty parts are dropped before joining, so a line without turno shows just its jornada, with
  // no loose dot after it.
  const corpo = linhas.map(({ cargo, jornada, turno, quantidade, precoTotalCentavos, postos }) =>
    [
      `<tr><td><b>${e(cargo)}</b>${postosDaLinha({ postos })}</td><td>${e([jornada, turno].filter(Boolean).join(' · '))}</td>`,
      `<td class="cen">${quantidadeEmTexto(quantidade)}</td><td class="dir">${dinheiroDoPapel(precoTotalCentavos)}</td></tr>`,
    ].join(''),
  )
  // The total row is not added up from the rows above; it comes from totalMensalDaProposta. The
  // column adds up for the reader only if these extra rows carry whatever separates the posts from
  // that total.
  for (const { rotulo, centavos } of foraDosPostos(dados, resultado)) corpo.push(linhaDoTotal(rotulo, 3, centavos))
  return tabelaDoPapel(
    [
      { cabecalho: 'Função' },
      { cabecalho: 'Escala' },
      { cabecalho: 'Pessoas', alinhamento: 'centro' },
      { cabecalho: 'Por mês', alinhamento: 'direita' },
    ],
    corpo,
    linhaDoTotal('Valor mensal', 3, totalMensalDaProposta(dados, resultado)),
  )
}

/**
 * The numbers come from the position in the list, so reordering the pairs renumbers them, starting
 * at 1.
 */
const pares = (itens: readonly ParDoBloco[]): string =>
  itens
    .map(({ titulo, texto }, i) => paragrafo(`<b>${i + 1}. ${textoEmHtml(titulo)}</b> — ${textoEmHtml(texto)}`))
    .join('')

function indicadores(textos: TextosDaProposta): string {
  // A hidden block is treated as an empty one, so no table header is left without rows.
  const itens = textos.oculto('medicao.indicadores') ? [] : textos.pares('medicao.indicadores')
  if (!itens.length) return ''
  return tabelaDoPapel(
    [{ cabecalho: 'Indicador' }, { cabecalho: 'Meta', alinhamento: 'centro' }, { cabecalho: 'Se não for cumprida' }],
    itens.map(
      ({ titulo, texto, marca = '' }) =>
        `<tr><td><b>${textoEmHtml(titulo)}</b></td><td class="cen">${textoEmHtml(marca)}</td><td>${textoEmHtml(texto)}</td></tr>`,
    ),
  )
}

function provaReal(medidos: IndicadoresMedidos | null | undefined): string {
  if (!medidos) return ''
  const { pontualidade, rondas, cobertura } = medidos
  // A missing measure gives an empty list, which flat() then removes, so the boxes that remain
  // close up with no gap. A base of 1234 entries reads "em 1.234 entradas".
  const caixa = (rotulo: string, medida: typeof pontualidade, unidade: string) =>
    medida
      ? {
          rotulo,
          valor: formatarPercentual(medida.pct, 1),
          apoio: `em ${medida.base.toLocaleString('pt-BR')} ${unidade}`,
        }
      : []
  const caixas = [
    caixa('Entradas no horário', pontualidade, 'entradas'),
    caixa('Rondas cumpridas', rondas, 'voltas'),
    caixa('Turnos cobertos', cobertura, 'turnos'),
  ].flat()
  // The period starts at a month and ends at a day, hence the two formatters.
  return (
    destaquesDoPapel(caixas) +
    paragrafo(`Medido pelo sistema de ${mesBr(medidos.de)} a ${diaBr(medidos.ate)}, em todos os nossos contratos.`)
  )
}

function composicao(resultado: ResultadoDoPreco): string {
  // Without lines there is no price to split into parts.
  if (!resultado.linhas.length) return ''
  return tabelaDoPapel(
    [
      { cabecalho: 'Parte do preço' },
      { cabecalho: '%', alinhamento: 'direita', largura: '14%' },
      { cabecalho: 'Por mês', alinhamento: 'direita', largura: '22%' },
    ],
    composicaoDoPreco(resultado).map(
      ({ rotulo, pct, centavos }) =>
        `<tr><td>${rotulo}</td><td class="dir">${pct}</td><td class="dir">${dinheiroDoPapel(centavos)}</td></tr>`,
    ),
  )
}

function inclui(textos: TextosDaProposta): string {
  // Each list is hidden on its own, and the "Não está incluso" heading appears only when its list
  // produced something.
  const visiveis = (id: string) => (textos.oculto(id) ? '' : lista(textos.lista(id)))
  const nao = visiveis('escopo.naoInclui')
  return visiveis('escopo.inclui') + (nao && `${paragrafo('<br/><b>Não está incluso</b>')}${nao}`)
}

function abertura(dados: DadosDoDocumento, textos: TextosDaProposta): string {
  // The supervisor's paragraph needs two things: the block must be visible and the supervisor must
  // have a name. An opening made only of spaces counts as none.
  const visivel = (id: string) => (textos.oculto(id) ? '' : paragrafo(textos.html(id)))
  return [
    dados.abertura?.trim() ? notaDoPapel(textoEscapadoEmHtml(dados.abertura.trim())) : '',
    visivel('primeira.apresentacao'),
    dados.supervisor?.nome?.trim() ? visivel('primeira.supervisor') : '',
  ].join('')
}

/** A proposta em papel: a mesma para a que se envia, a que se imprime de novo e a do exemplo da Central. */
export function montarDocumentoDaProposta(
  dados: DadosDoDocumento,
  resultado: ResultadoDoPreco,
  marca: Papel['marca'],
): string {
  // The same call that composicaoDoDocumento makes for the slides, so paper and presentation fill
  // their fields alike. It must come before the sections, which all read their texts from it.
  const textos = textosDaProposta(dados.textos, dados.ocultos, valoresDosCampos(dados, marca))
  const cor = marca.cor ?? null
  const { linhas, pessoas } = resultado
  const etapas = textos.oculto('metodologia.etapas') ? [] : textos.pares('metodologia.etapas')
  const protecao = textos.oculto('protecao.texto') ? '' : paragrafo(textos.html('protecao.texto'))
  const comprovantes = textos.oculto('protecao.documentos') ? '' : lista(textos.lista('protecao.documentos'))
  // The order here is the order on the page. Pieces with nothing to show are empty texts and
  // vanish in the join; the functions are spread because there may be none or several. When the
  // validity date cannot be written, the box shows the number of days instead, such as "15 dias".
  // Without a named signatory, the company signs.
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Valor mensal', valor: dinheiroDoPapel(totalMensalDaProposta(dados, resultado)) },
      { rotulo: 'Equipe', valor: quantidadeEmTexto(pessoas), apoio: pessoas === 1 ? 'pessoa' : 'pessoas' },
      { rotulo: 'Válida até', valor: diaBr(validaAte(dados)) || `${dados.validadeDias} dias` },
    ]),
    abertura(dados, textos),
    secao('escopo', textos, escopo(dados, resultado)),
    secaoDoDimensionamento(resultado, cor, textos),
    secaoDaRemuneracao(resultado, textos),
    secaoDaConvencao(dados, textos),
    secaoDoArmamento(resultado, textos),
    secaoDaEstrutura(resultado, cor, textos),
    ...funcoesDaProposta(linhas.map(({ cargo }) => cargo)).map(funcao => secaoDaFuncao(funcao, textos)),
    secao('metodologia', textos, pares(etapas)),
    secao('medicao', textos, indicadores(textos)),
    secao('provaReal', textos, provaReal(dados.indicadores)),
    secao('protecao', textos, protecao + comprovantes),
    secao('composicao', textos, composicao(resultado)),
    secaoValorPorAno(dados, cor),
    secao('inclui', textos, inclui(textos)),
    secao('condicoes', textos, condicoesComerciais(dados, textos)),
    dados.observacao?.trim() ? notaDoPapel(textoEscapadoEmHtml(dados.observacao.trim())) : '',
    assinaturasDoPapel([
      { nome: dados.assinante?.nome || marca.empresa, dicaVazio: dados.assinante?.cargo || 'pela contratada' },
      { nome: dados.clienteNome, dicaVazio: 'de acordo: assinatura, nome e cargo' },
    ]),
  ]
  // The density follows the number of price lines, not the length of the texts. An empty emitidaEm
  // is passed as undefined, not as an empty text.
  return montarPapel({
    relatorio: 'proposta-comercial',
    marca,
    titulo: 'Proposta comercial',
    identificacao: dados.numero,
    corpo: corpo.join(''),
    tituloJanela: `Proposta ${dados.numero} — ${dados.clienteNome}`,
    densidade: densidadePelasLinhas(linhas.length),
    emitidoEm: dados.emitidaEm || undefined,
  })
}
