/*
 * Builds the table of posts straight from the calculated proposal, with or without money, and
 * optionally with the headcount in large type beside it. render first handles the case without
 * data, then builds the table and counts its rows. That count drives two separate reductions:
 * degrauDaTabela picks a css step with smaller type, and escalaQueCabe gives the scale that
 * encolhido applies to the whole body. The row count must therefore match what tabela really puts
 * in the tbody.
 */
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { pluralizar } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import { caixaDosDados, encolhido, escalaQueCabe, tamanhoDoNumero } from '../apresentacao/medidas'
import type { ContextoDoSlide, DadosDaProposta, LayoutDeSlide } from '../apresentacao/tipos'
import type { LinhaDoPreco } from '../precos/tipos'
import {
  foraDosPostos,
  horasPorDiaDosPostos,
  postosDaLinha,
  quantosPostos,
  rotuloDoArmamento,
  totalMensalDaProposta,
} from '../propostas/numerosDaProposta'

const l = '.tk-l-postos'
const escuro = `${l}.tk-escuro`

/**
 * The steps ps-d1 to ps-d3 go from 19px down to 13px type with tighter cells. Step 0 has no rule
 * here, so the table keeps its normal look.
 */
const css = `
${l} .tk-rotulo{margin-bottom:14px}
${l} .tk-tit{margin-bottom:30px}
${l} .ps-corpo{flex:1;min-height:0;display:flex;align-items:center;gap:60px}
${l} .ps-num{flex-shrink:0;width:300px}
${l} .ps-num p{font-size:24px;line-height:1.4;margin-top:14px;color:var(--texto2)}
${escuro} .ps-num p{color:rgba(255,255,255,.75)}
${l} .ps-tab{flex:1;min-width:0}
${l} .ps-leg{font-size:22px;line-height:1.4;color:var(--texto2);margin-top:22px}
${escuro} .ps-leg{color:rgba(255,255,255,.75)}
${l} .ps-d1 .tk-tabela{font-size:19px}
${l} .ps-d1 .tk-tabela td{padding-top:9px;padding-bottom:9px}
${l} .ps-d2 .tk-tabela{font-size:16px}
${l} .ps-d2 .tk-tabela td{padding-top:5px;padding-bottom:5px}
${l} .ps-d3 .tk-tabela{font-size:13px;line-height:1.3}
${l} .ps-d3 .tk-tabela td{padding-top:2px;padding-bottom:2px}
${l} .ps-vazio{flex:1;display:flex;align-items:center;justify-content:center;text-align:center;padding:40px;font-size:24px;color:var(--texto2);border:2px dashed var(--borda);border-radius:var(--raio)}
${escuro} .ps-vazio{color:rgba(255,255,255,.7);border-color:rgba(255,255,255,.25)}
${l}.tk-f-a4Retrato .ps-corpo{flex-direction:column;justify-content:center;align-items:stretch;gap:30px}
${l}.tk-f-a4Retrato .ps-num{width:auto}
${l}.tk-f-a4Retrato .ps-tab{flex:none}`

/** As pessoas de uma linha podem ter casas decimais: a cobertura divide gente entre postos. */
const pessoasEmTexto = (quantidade: number): string =>
  (Number(quantidade) || 0).toLocaleString('pt-BR', { maximumFractionDigits: 2 })

/**
 * The content goes in exactly as given, which lets tabela pass markup such as the bold job title.
 * Escaping therefore has to happen before the call. The class and colspan attributes are left out
 * when they would say nothing.
 */
const celula = (html: string | number, classe = '', colunas = 1): string =>
  `<td${classe && ` class="${classe}"`}${colunas > 1 ? ` colspan="${colunas}"` : ''}>${html}</td>`

function tabela(dados: DadosDaProposta, comValor: boolean): string {
  const { d, r } = dados
  // The Regime column exists only if at least one line is armado or nao-letal. The same flag
  // controls the head, the rows and the colspans; changing it in one place alone would misalign
  // the table.
  const comRegime = r.linhas.some(({ armamento }) => armamento === 'armado' || armamento === 'nao-letal')
  const cabeca = ['<th>Função</th><th>Escala</th><th>Turno</th>']
  if (comRegime) cabeca.push('<th>Regime</th>')
  cabeca.push('<th class="tk-cen">Pessoas</th>')
  if (comValor) cabeca.push('<th class="tk-dir">Mensal</th>')

  // Cells are pushed in the same order as the head. An empty shift shows a dash, and an amount
  // that is not a number is written as zero.
  const linha = ({ cargo, jornada, turno, armamento, quantidade, precoTotalCentavos, postos }: LinhaDoPreco) => {
    const celulas = [
      celula(`<b>${escaparHtml(cargo)}</b>${postosDaLinha({ postos })}`),
      celula(escaparHtml(jornada)),
      celula(escaparHtml(turno) || '—'),
    ]
    if (comRegime) celulas.push(celula(escaparHtml(rotuloDoArmamento(armamento))))
    celulas.push(celula(pessoasEmTexto(quantidade), 'tk-cen'))
    if (comValor) celulas.push(celula(dinheiroDoPapel(Number(precoTotalCentavos) || 0), 'tk-dir'))
    return `<tr>${celulas.join('')}</tr>`
  }
  // Counts the columns before Pessoas. With Regime and values there are 6 in all: an extra row
  // spans 5 and adds its amount, while the total row spans 4 and then fills Pessoas and Mensal.
  const colunas = comRegime ? 4 : 3
  // Charges outside the posts appear only when money is shown. They have no headcount, so their
  // label also covers the Pessoas column.
  const outras = (comValor ? foraDosPostos(d, r) : []).map(
    ({ rotulo, centavos }) =>
      `<tr>${celula(rotulo, '', colunas + 1)}${celula(dinheiroDoPapel(centavos), 'tk-dir')}</tr>`,
  )
  const total = comValor
    ? `<tfoot><tr>${celula('Total mensal', '', colunas)}${celula(pessoasEmTexto(r.pessoas), 'tk-cen')}${celula(dinheiroDoPapel(totalMensalDaProposta(d, r)), 'tk-dir')}</tr></tfoot>`
    : ''
  return `<table class="tk-tabela"><thead><tr>${cabeca.join('')}</tr></thead><tbody>${[...r.linhas.map(linha), ...outras].join('')}</tbody>${total}</table>`
}

/** Uma parte do espaço até a tabela também é dele. */
const LARGURA_DO_NUMERO = 330

/**
 * The hours are dropped from the caption when they come to zero. The type size is worked out from
 * the formatted text, so a thousands separator counts too. The 330 of width is the 300px column
 * plus half of the 60px gap.
 */
function pessoasEmDestaque({ r }: DadosDaProposta): string {
  const horas = horasPorDiaDosPostos(r)
  // Na tabela a conta fica exata; em destaque, ninguém contrata 7,8 pessoas.
  const pessoas = inteiroPositivo(r.pessoas)
  const porDia = horas ? `, ${horas.toLocaleString('pt-BR')} horas por dia` : ''
  const escrito = pessoas.toLocaleString('pt-BR')
  const tamanho = tamanhoDoNumero(escrito, LARGURA_DO_NUMERO, 190, 60)
  const legenda = `${pessoas === 1 ? 'pessoa' : 'pessoas'} em ${pluralizar(quantosPostos(r), 'posto', 'postos')}${porDia}`
  return `<div class="ps-num"><div class="tk-num" style="font-size:${tamanho}px">${escrito}</div><p>${legenda}</p></div>`
}

/** Uma proposta de muitos postos tem a letra menor. */
function degrauDaTabela({ retrato, apertoAltura }: ContextoDoSlide, linhas: number): number {
  const limites = retrato ? [16, 22, 32] : [7, 10, 14]
  // The step is the number of limits passed. With 12 rows and an apertoAltura of 1, a wide slide
  // passes 7 and 10 but not 14, giving ps-d2; the upright sheet passes none. Exactly 7 rows still
  // stay at step 0.
  return limites.filter(limite => linhas * apertoAltura > limite).length
}

/** No menor tamanho da letra, uma linha da tabela, e o que o título, a cabeça, o total e a legenda ocupam. */
const ALTURA_DA_LINHA = 23
const ALTURA_DO_RESTO = 230

export const postos: LayoutDeSlide = {
  id: 'postos',
  nome: 'Tabela dos postos',
  grupo: 'Dados da proposta',
  descricao: 'Os postos da proposta, com escala, turno e pessoas — direto do cálculo. Com ou sem o valor.',
  variantes: [
    { id: 'comValor', nome: 'Com valor por posto' },
    { id: 'semValor', nome: 'Sem valor' },
    { id: 'numero', nome: 'Número de pessoas em destaque' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'legenda', rotulo: 'Frase abaixo', tipo: 'texto' },
  ],
  exemplo: () => ({
    titulo: { t: 'texto', v: 'O escopo, posto a posto' },
    legenda: { t: 'bloco', id: 'slide.postos.legenda' },
  }),
  // Only a loaded proposal with no lines blocks the layout. Without data the answer is null, and
  // render shows the dashed placeholder instead.
  indisponivel: ({ dados }) => (dados && !dados.r.linhas.length ? 'A proposta ainda não tem postos.' : null),
  css,
  render(contexto) {
    const { slide, txt, dados } = contexto
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    if (!dados) return `${cabecalho}<div class="ps-vazio">Os postos da proposta entram aqui, calculados.</div>`
    const numero = slide.variante === 'numero' ? pessoasEmDestaque(dados) : ''
    // Both semValor and numero draw the table without money; numero just adds the large figure
    // beside it.
    const comValor = slide.variante === 'comValor'
    const daTabela = tabela(dados, comValor)
    // Repeats the row count of tabela: the lines, plus the outside charges when values are shown.
    // The total row is left out because ALTURA_DO_RESTO already includes it.
    const length = dados.r.linhas.length + (comValor ? foraDosPostos(dados.d, dados.r).length : 0)
    // The height needed is taken at the smallest type, so this covers what the ps-d steps cannot
    // absorb. At 13px with 1.3 line height and 4px of padding a row takes 20.9px, rounded up to
    // 23. Twenty rows ask for 460px.
    const escala = escalaQueCabe(() => length * ALTURA_DA_LINHA, caixaDosDados(contexto).altura - ALTURA_DO_RESTO)
    const corpo = `<div class="ps-corpo ps-d${degrauDaTabela(contexto, length)}">${numero}<div class="ps-tab">${daTabela}${txt('legenda', 'ps-leg')}</div></div>`
    return cabecalho + encolhido(corpo, escala)
  },
}
