/*
 * Builds the HTML pieces of the proposal document that depend on price, staffing and terms. Each
 * builder takes calculated data and the proposal's texts, makes rows or notes with the small
 * helpers at the top, and mostly hands the result to secao, which adds the title or drops the
 * section. Empty strings carry the decision through: a hidden text or missing datum becomes '',
 * and the later steps leave it out. The helpers insert their html as it comes, so plain values
 * must go through e before reaching them.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { dinheiroDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { escaparHtml as e, textoEmHtml } from '@/data/papel/html'
import { percentualEmTexto } from '@/data/texto/numeros'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import type { TributoPorFora } from '@/faturamento/tributos/tributosDoRegime'
import type { ResultadoDoPreco } from '../precos/tipos'
import { validaAte } from './campos'
import type { FuncaoDaProposta } from './funcoes'
import type { DadosDoDocumento, TextosDaProposta } from './tipos'
import { lerValoresPorAno, valePenaMostrarOsAnos } from './valoresPorAno'

/* As partes do papel que mudam com o preço. Cada uma é "" quando não tem o que dizer, ou quando a proposta a esconde. */

type Cor = string | null

const negrito = (html: string): string => `<b>${html}</b>`
/**
 * The colour goes into an attribute, so it is escaped; null or empty leaves a plain bold.
 */
const naCor = (html: string, cor: Cor): string => `<b${cor ? ` style="color:${e(cor)}"` : ''}>${html}</b>`
const direita = (html: string): string => `<td class="dir">${html}</td>`
const miudo = (html: string): string => `<div style="color:#64748b;font-size:.88em">${html}</div>`
/**
 * Empty in, empty out: callers can join a hidden intro without leaving a blank paragraph.
 */
export const paragrafo = (html: string): string => (html ? `<p style="margin:0 0 2mm">${html}</p>` : '')

/** O título que a proposta dá à seção; escondido ele, a seção inteira não sai. */
export function secao(chave: string, textos: TextosDaProposta, html: string, complemento = ''): string {
  // The key 'funcoes' looks up 'titulo.funcoes'. Sections that share a key share the title, so
  // hiding it removes them all; the complement tells them apart.
  const id = `titulo.${chave}`
  return html && !textos.oculto(id) ? secaoDoPapel(`${textos.puro(id)}${complemento}`, html) : ''
}

const visivel = (id: string, textos: TextosDaProposta): string => (textos.oculto(id) ? '' : textos.html(id))

/**
 * An empty list gives '' rather than an empty ul, since secao takes any non-empty html as content.
 */
export const lista = (itens: readonly string[]): string =>
  itens.length
    ? `<ul style="margin:0;padding-left:5mm">${itens.map(item => `<li>${textoEmHtml(item)}</li>`).join('')}</ul>`
    : ''

/**
 * Hiding 'funcao.<familia>' also takes away its '.base' note. If the list and the note are both
 * empty, secao receives '' and nothing comes out.
 */
export function secaoDaFuncao({ familia, titulo }: FuncaoDaProposta, textos: TextosDaProposta): string {
  const id = `funcao.${familia}`
  if (textos.oculto(id)) return ''
  const base = visivel(`${id}.base`, textos)
  return secao('funcoes', textos, lista(textos.lista(id)) + (base && miudo(base)), ` ${titulo}`)
}

/**
 * Only null means there is no rate to show; a pct of 0 is still written as a percentage.
 */
const porForaEmTexto = ({ rotulo, pct, situacao }: TributoPorFora): string =>
  pct === null ? `${rotulo} — ${situacao || 'alíquota ainda não publicada'}` : `${rotulo} ${percentualEmTexto(pct)}`

/**
 * The title is fixed and goes straight to secaoDoPapel, so this section can't be hidden through
 * the texts.
 */
export function secaoValorPorAno({ porAno }: Pick<DadosDoDocumento, 'porAno'>, cor: Cor): string {
  const anos = lerValoresPorAno(porAno)
  if (!valePenaMostrarOsAnos(anos)) return ''
  const tudoUnico = anos.every(({ modoTributo }) => modoTributo === 'unico')
  // No Simples nada vem por fora, e o PIS e a COFINS vão dentro do DAS.
  const comPorFora = anos.some(({ porFora }) => porFora.length > 0)
  // This one flag governs both the header and the cells of the PIS/COFINS column; if they were
  // decided apart, the columns could fall out of step.
  const dizPisCofins = comPorFora && !tudoUnico
  const linhas = anos.map(ano => {
    const fora = ano.porFora.map(porForaEmTexto).join(' · ') || '—'
    return [
      `<tr><td>${negrito(String(ano.ano))}</td><td>${ano.meses} (${mesBr(ano.deMes)} a ${mesBr(ano.ateMes)})</td>`,
      dizPisCofins ? `<td>${ano.temPisCofins ? 'incluídos' : 'não existem mais'}</td>` : '',
      `<td>${e(fora)}</td>${direita(naCor(dinheiroDoPapel(ano.mensalCentavos), cor))}`,
      `${direita(dinheiroDoPapel(ano.totalCentavos))}</tr>`,
    ].join('')
  })
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Ano' },
      { cabecalho: 'Meses' },
      ...(dizPisCofins ? [{ cabecalho: 'PIS/COFINS' }] : []),
      { cabecalho: 'Por fora do preço' },
      { cabecalho: 'Valor mensal', alinhamento: 'direita' },
      { cabecalho: 'Total no ano', alinhamento: 'direita' },
    ],
    linhas,
  )
  // The wording depends on whether all the years use 'unico', but the note is printed only when
  // some year has a tax outside the price.
  const nota = tudoUnico
    ? 'Os tributos estão no percentual desta proposta. A partir de 01/01/2027 a CBS e o IBS são destacados na nota, por fora do preço.'
    : 'A partir de 01/01/2027 o PIS e a COFINS deixam de existir (LC 214/2025, art. 542) e a CBS e o IBS são destacados na nota, por fora do preço.'
  return secaoDoPapel('Valor mensal por ano de vigência', tabela + (comPorFora ? miudo(nota) : ''))
}

const COMO_ENTRA: Readonly<Record<NonNullable<ItemDeEstrutura['modo']>, string>> = {
  comprar: 'Adquirido pela contratada',
  alugar: 'Locado pela contratada',
  proprio: 'Já disponível na contratada',
}

export function secaoDaEstrutura(
  { estrutura }: Pick<ResultadoDoPreco, 'estrutura'>,
  cor: Cor,
  textos: TextosDaProposta,
): string {
  // estrutura and its detalhe may both be absent; that counts the same as a list with no rows.
  const detalhe = estrutura?.detalhe
  if (!detalhe?.linhas.length) return ''
  const linhas = detalhe.linhas.map(({ item, mensalCentavos }) => {
    const nota = item.observacao?.trim()
    // An item without modo, or with one the table doesn't know, is shown as 'proprio'. The note is
    // trimmed first, so one made of spaces adds no empty line.
    return `<tr><td>${e(item.nome)}${nota ? miudo(e(nota)) : ''}</td><td class="cen">${quantidadeEmTexto(item.quantidade)}</td><td>${COMO_ENTRA[item.modo ?? 'proprio'] ?? COMO_ENTRA.proprio}</td>${direita(dinheiroDoPapel(mensalCentavos))}</tr>`
  })
  // The footer's colspan of 3 covers Item, Qtd and Como entra, leaving the total under Mensal. A
  // column added here has to change that number too.
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Item' },
      { cabecalho: 'Qtd', alinhamento: 'centro' },
      { cabecalho: 'Como entra' },
      { cabecalho: 'Mensal', alinhamento: 'direita' },
    ],
    linhas,
    `<tr><td colspan="3">Total mensal da estrutura</td>${direita(naCor(dinheiroDoPapel(detalhe.custoMensalCentavos), cor))}</tr>`,
  )
  // Zero and missing investment both lead to the second text, which speaks of supply and upkeep
  // only.
  const { investimentoCentavos } = detalhe
  const nota = investimentoCentavos
    ? `A contratada investe ${negrito(dinheiroDoPapel(investimentoCentavos))} na implantação, por conta própria, e recupera esse valor diluído ao longo do contrato — sem cobrança de entrada. Os bens adquiridos permanecem de propriedade da contratada ao término do contrato, salvo acordo diverso por escrito.`
    : 'Todos os equipamentos acima são fornecidos pela contratada, inclusos no valor mensal, com manutenção e reposição por conta dela.'
  return secao('estrutura', textos, tabela + miudo(nota))
}

export function secaoDoArmamento({ linhas }: Pick<ResultadoDoPreco, 'linhas'>, textos: TextosDaProposta): string {
  // Asks whether any line has that armament, so ten armed posts still print the text once.
  const tem = (armamento: string) => linhas.some(linha => linha.armamento === armamento)
  // The text id is 'armamento.naoLetal' while the data value is 'nao-letal'. The filter drops both
  // the false of an absent regime and the '' of a hidden text.
  const regimes = [
    tem('armado') && visivel('armamento.armado', textos),
    tem('nao-letal') && visivel('armamento.naoLetal', textos),
  ].filter(texto => !!texto)
  return regimes.length ? secao('armamento', textos, notaDoPapel(regimes.join('<br/>'))) : ''
}

export function secaoDoDimensionamento(
  { linhas }: Pick<ResultadoDoPreco, 'linhas'>,
  cor: Cor,
  textos: TextosDaProposta,
): string {
  const cartoes = linhas
    .filter(({ dimensionamento }) => dimensionamento)
    .map(
      ({ cargo, quantidade, dimensionamento }) =>
        `<div class="nota"${cor ? ` style="border-color:${e(cor)}"` : ''}>${negrito(`${e(cargo)} — ${quantidadeEmTexto(quantidade)} ${quantidade === 1 ? 'pessoa' : 'pessoas'}`)}<br/>${e(dimensionamento)}</div>`,
    )
  // Must come before the intro is joined: otherwise the intro alone would make a section with no
  // cards.
  if (!cartoes.length) return ''
  return secao('dimensionamento', textos, paragrafo(visivel('dimensionamento.intro', textos)) + cartoes.join(''))
}

export function secaoDaRemuneracao({ linhas }: Pick<ResultadoDoPreco, 'linhas'>, textos: TextosDaProposta): string {
  // One line without additions gives no section; two lines give a table even when neither has any.
  if (linhas.length < 2 && !linhas.some(({ detalhe }) => detalhe.adicionaisCentavos > 0)) return ''
  // A single line with night pay brings the column, a cell in every row and the note below; lines
  // without it show a dash.
  const aNoite = linhas.some(({ detalhe }) => detalhe.noturnoCentavos > 0)
  const ouTraco = (centavos: number) => direita(centavos > 0 ? dinheiroDoPapel(centavos) : '—')
  const corpo = linhas.map(({ cargo, turno, remuneracaoUnitariaCentavos, detalhe }) => {
    // adicionaisCentavos is taken to include the night pay, so the other additions are the
    // difference: 500_00 with 200_00 of night pay shows 200_00 and 300_00. Without the subtraction
    // the night pay would appear twice.
    const { salarioCentavos, noturnoCentavos, adicionaisCentavos } = detalhe
    const doTurno = turno ? `<span style="color:#64748b"> · ${e(turno)}</span>` : ''
    return [
      `<tr><td>${e(cargo)}${doTurno}</td>${direita(dinheiroDoPapel(salarioCentavos))}`,
      aNoite ? ouTraco(noturnoCentavos) : '',
      `${ouTraco(adicionaisCentavos - noturnoCentavos)}${direita(negrito(dinheiroDoPapel(remuneracaoUnitariaCentavos)))}</tr>`,
    ].join('')
  })
  const tabela = tabelaDoPapel(
    [
      { cabecalho: 'Função' },
      { cabecalho: 'Salário-base', alinhamento: 'direita' },
      ...(aNoite ? [{ cabecalho: 'Adicional noturno', alinhamento: 'direita' as const }] : []),
      { cabecalho: 'Demais adicionais', alinhamento: 'direita' },
      { cabecalho: 'Remuneração', alinhamento: 'direita' },
    ],
    corpo,
  )
  const noturno = aNoite ? visivel('remuneracao.noturno', textos) : ''
  return secao(
    'remuneracao',
    textos,
    paragrafo(visivel('remuneracao.intro', textos)) + tabela + (noturno && miudo(noturno)),
  )
}

export function secaoDaConvencao({ convencao }: Pick<DadosDoDocumento, 'convencao'>, textos: TextosDaProposta): string {
  // A name made only of spaces counts as no convention, even if the union or base date is filled
  // in.
  const nome = convencao?.nome?.trim()
  if (!convencao || !nome) return ''
  const { sindicato, dataBase } = convencao
  // Missing parts are filtered out before joining, so no loose ' · ' is left: a name and a date
  // alone give two parts and one separator.
  const partes = [negrito(e(nome)), sindicato && e(sindicato), dataBase && `data-base em ${e(dataBase)}`]
  const frase = visivel('convencao.frase', textos)
  return secao('convencao', textos, notaDoPapel(partes.filter(Boolean).join(' · ') + (frase && `<br/>${frase}`)))
}

/**
 * Returns the table and its closing clause without a section title. Rows with empty html are
 * dropped, but Validade and the reference date always have text, so the table is never empty.
 */
export function condicoesComerciais(dados: DadosDoDocumento, textos: TextosDaProposta): string {
  const { validadeDias, regimeDeclarado, convencao, prazoContratoMeses } = dados
  const emissao = diaBr(dados.emitidaEm)
  // When there is no end date to print, the validity row changes its sentence: 30 days become '30
  // dias, contados da data desta proposta.'
  const ate = diaBr(validaAte(dados))
  const dataBase = convencao?.dataBase ? ` (${e(convencao.dataBase)})` : ''
  // The term row needs both a contract length and a visible text; a length of 0 or none removes
  // it.
  const linhas: [rotulo: string, html: string][] = [
    ['Validade', `${validadeDias} dias${ate ? ` — até ${ate}.` : ', contados da data desta proposta.'}`],
    [
      'Regime tributário',
      regimeDeclarado
        ? `${e(regimeDeclarado)}. Os tributos desta proposta seguem esse regime e o ISS do município onde o posto é prestado.`
        : '',
    ],
    [
      'Data de referência dos preços',
      `Mão de obra: data-base da categoria${dataBase}. Demais custos: ${emissao}, data desta proposta.`,
    ],
    ['Reajuste', visivel('cond.reajuste', textos)],
    ['Posto descoberto', visivel('cond.postoDescoberto', textos)],
    ['Substituição', visivel('cond.substituicao', textos)],
    ['Vigência', prazoContratoMeses ? visivel('cond.vigencia', textos) : ''],
  ]
  // The clause goes below the table as a note; hidden, it adds nothing.
  const clausula = visivel('cond.clausula', textos)
  const corpo = linhas
    .filter(([, html]) => html)
    .map(([rotulo, html]) => `<tr><td style="width:28%">${negrito(rotulo)}</td><td>${html}</td></tr>`)
  return `<table class="dados"><tbody>${corpo.join('')}</tbody></table>${clausula && notaDoPapel(clausula)}`
}
