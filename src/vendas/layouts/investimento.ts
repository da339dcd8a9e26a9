/*
 * Presents the monthly price of a proposal, the value per person and, except in simples, a chart
 * of what the price is made of. numerosDoInvestimento turns the proposal data into one plain
 * object, and the drawing functions work from that object alone. Amounts are in centavos until
 * dinheiroDoPapel writes them out. Without proposal data the object is null and render shows a
 * notice in place of the figures.
 */
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { formatarPercentual, inteiroPositivo } from '@/data/texto/numeros'
import { encolhido, escalaDosRecuos } from '../apresentacao/medidas'
import { avisoSemDados, classeDoTitulo, estiloDosDados } from '../apresentacao/pecasDosDados'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'
import { composicaoDoPreco, type ParteDaComposicao, totalMensalDaProposta } from '../propostas/numerosDaProposta'

const l = '.tk-l-investimento'
const escuro = `${l}.tk-escuro`
const emPe = '.tk-f-a4Retrato'

/**
 * Two rules depend on coming late. iv-leg-col must follow iv-legendas, which weighs the same, to
 * bring the legend of the ring down to one column. The portrait size of 120px for simples must
 * follow the 140px of iv-longo, so it holds for long totals too. The :not(.iv-leg-col) keeps the
 * two-column portrait legend away from the ring.
 */
const css = `${estiloDosDados('investimento')}
${l} .tk-rotulo{margin-bottom:14px}
${l} .iv-total{font-size:112px;white-space:nowrap}
${l} .iv-total.iv-longo{font-size:84px}
${l}.tk-v-simples .iv-total{font-size:190px}
${l}.tk-v-simples .iv-total.iv-longo{font-size:140px}
${l}.tk-v-simples .dc-raiz{justify-content:center}
${l} :is(.iv-cap,.iv-mes,.iv-pp,.iv-desc,.iv-frase){color:var(--texto2)}
${escuro} :is(.iv-cap,.iv-mes,.iv-pp,.iv-desc,.iv-frase){color:rgba(255,255,255,.8)}
${l} .iv-cap{font-size:21px;margin-bottom:10px}
${l} .iv-mes{font-size:28px;margin-top:8px}
${l} .iv-pp{display:flex;flex-wrap:wrap;align-items:center;gap:8px 18px;font-size:23px;line-height:1.4;margin-top:26px}
${l} .iv-pp b{color:var(--texto)}
${escuro} .iv-pp b{color:#fff}
${l} .iv-sep{width:5px;height:5px;border-radius:50%;background:currentColor;opacity:.6}
${l} .iv-desc{font-size:21px;line-height:1.4;margin-top:10px}
${l} .iv-frase{font-size:25px;line-height:1.45;padding-top:24px;max-width:1150px}
${l} .iv-corpo{flex:1;min-height:0;display:grid;grid-template-columns:minmax(0,46fr) minmax(0,54fr);gap:80px;align-items:center}
${l} .iv-num{min-width:0}
${l} .iv-barras{display:grid;gap:22px}
${l} .iv-bar-cab{display:flex;justify-content:space-between;gap:20px;font-size:21px;line-height:1.35;margin-bottom:7px}
${l} .iv-trilho{height:14px;border-radius:7px;overflow:hidden;background:var(--sup);box-shadow:inset 0 0 0 1px var(--borda)}
${escuro} .iv-trilho{background:rgba(255,255,255,.12);box-shadow:none}
${l} .iv-enche{height:100%;border-radius:7px;background:var(--prim)}
${escuro} :is(.iv-enche,.iv-fatia,.iv-cor){background:var(--prim-escuro)}
${l} .iv-corpo2{flex:1;min-height:0;display:flex;flex-direction:column;justify-content:center;gap:52px}
${l} .iv-topo{display:flex;flex-wrap:wrap;align-items:flex-end;justify-content:space-between;gap:30px 60px}
${l} .iv-pilha{display:flex;height:60px;border-radius:calc(var(--raio)*.6);overflow:hidden;gap:3px}
${l} .iv-fatia{background:var(--prim)}
${l} .iv-legendas{display:grid;grid-template-columns:repeat(min(4,var(--n)),minmax(0,1fr));gap:18px 32px;margin-top:28px;font-size:19px;line-height:1.35}
${l} .iv-legenda{display:flex;gap:12px;min-width:0}
${l} .iv-legenda b{display:block}
${l} .iv-cor{flex-shrink:0;width:18px;height:18px;margin-top:4px;border-radius:5px;background:var(--prim)}
${l} .iv-rosca{display:grid;grid-template-columns:340px minmax(0,1fr);gap:48px;align-items:center}
${l} .iv-anel{position:relative;width:340px;height:340px}
${l} .iv-anel svg{display:block;width:100%;height:100%}
${l} .iv-anel circle{fill:none;stroke-width:34}
${l} .iv-fundo-anel{stroke:var(--sup)}
${escuro} .iv-fundo-anel{stroke:rgba(255,255,255,.1)}
${l} .iv-arco{stroke:var(--prim)}
${escuro} .iv-arco{stroke:var(--prim-escuro)}
${l} .iv-centro{position:absolute;inset:74px;display:flex;flex-direction:column;align-items:center;justify-content:center;text-align:center;font-size:16px;line-height:1.3;color:var(--texto2)}
${escuro} .iv-centro{color:rgba(255,255,255,.8)}
${l} .iv-centro b{font-family:var(--f-tit);font-size:36px;line-height:1.1;color:var(--texto)}
${escuro} .iv-centro b{color:#fff}
${l} .iv-leg-col{grid-template-columns:minmax(0,1fr);margin-top:0;gap:14px}
${l} .iv-aperto .iv-total{font-size:84px}
${l} .iv-aperto .iv-frase{font-size:19px;padding-top:14px}
${l} .iv-aperto .iv-barras{gap:12px}
${l} .iv-aperto .iv-bar-cab{font-size:18px;margin-bottom:4px}
${l}${emPe} .iv-corpo{grid-template-columns:minmax(0,1fr);align-content:center;gap:60px}
${l}${emPe} .iv-legendas:not(.iv-leg-col){grid-template-columns:repeat(2,minmax(0,1fr))}
${l}${emPe}.tk-v-simples .iv-total{font-size:120px}`

/**
 * Parts share one colour and differ by opacity. Chart and legend look it up by the same index, so
 * comp must keep its order between the two. From the ninth part on, the last value, 0.12, repeats.
 */
const OPACIDADES_DAS_PARTES = [1, 0.78, 0.6, 0.46, 0.34, 0.25, 0.18, 0.12]
const opacidadeDaParte = (i: number): number => OPACIDADES_DAS_PARTES[i] ?? OPACIDADES_DAS_PARTES.at(-1)!

export interface NumerosDoInvestimento {
  total: number
  pessoas: number
  porPessoa: number
  desconto: number
  comp: ParteDaComposicao[]
}

/**
 * The floor of 1 keeps an empty composition from causing a division by zero in the shares.
 */
const somaDas = (partes: readonly ParteDaComposicao[]): number =>
  Math.max(
    1,
    partes.reduce((soma, { centavos }) => soma + centavos, 0),
  )

export function numerosDoInvestimento({ dados }: Pick<ContextoDoSlide, 'dados'>): NumerosDoInvestimento | null {
  if (!dados) return null
  const { d, r } = dados
  const total = totalMensalDaProposta(d, r)
  const pessoas = inteiroPositivo(r.pessoas)
  // Parts that are zero, negative or not finite are dropped before the sum, since they have no
  // width or arc to draw.
  const partes = composicaoDoPreco(r).filter(({ centavos }) => Number.isFinite(centavos) && centavos > 0)
  const soma = somaDas(partes)
  // With pessoas at 0 the divisor becomes 1 and porPessoa equals the total. Otherwise it is
  // rounded to a whole centavo: 4831000 over 7 people gives 690143. A ready pct is kept if it
  // starts with a digit and has no NaN after it; if not, it is worked out from the sum, so 30000
  // out of 40000 gives 75.
  return {
    total,
    pessoas,
    porPessoa: Math.round(total / Math.max(1, pessoas)),
    desconto: inteiroPositivo(d.descontoCentavos),
    comp: partes.map(parte => ({
      ...parte,
      pct: /^\d(?!.*NaN)/.test(parte.pct) ? parte.pct : formatarPercentual((parte.centavos * 100) / soma, 1),
    })),
  }
}

/** "R$ 48.310,00" com a moeda e os centavos menores. */
export function valorEmDestaque(centavos: number): string {
  // A total that isn't finite is written as zero, so NaN never reaches the slide.
  const escrito = dinheiroDoPapel(Number.isFinite(centavos) ? Math.round(centavos) : 0)
  // The greedy group takes everything up to the final comma and two digits: "R$ 48.310,00" splits
  // into "48.310" and ",00". \s also accepts a no-break space. Text of another shape leaves valor
  // undefined and is printed whole, escaped, without the smaller currency and cents.
  const [, valor, resto] = /^R\$\s*(.+)(,\d{2})$/.exec(escrito) ?? []
  return valor ? `<span class="dc-moeda">R$</span>${valor}<span class="dc-cent">${resto}</span>` : escaparHtml(escrito)
}

function porPessoaEDesconto({ porPessoa, pessoas, desconto }: NumerosDoInvestimento): string {
  const linha = `<div class="iv-pp"><span><b>${dinheiroDoPapel(porPessoa)}</b> por pessoa alocada</span><span class="iv-sep"></span><span><b>${pessoas}</b> ${pessoas === 1 ? 'pessoa' : 'pessoas'}</span></div>`
  // A discount of 0 is falsy, so its line is left out.
  return desconto
    ? `${linha}<div class="iv-desc">Já com o desconto comercial de ${dinheiroDoPapel(desconto)} por mês</div>`
    : linha
}

export function barrasDaComposicao({ comp }: NumerosDoInvestimento): string {
  // Bars are measured against the largest part, not the sum, so the largest fills its track: 30000
  // and 10000 draw 100.00% and 33.33%. The share of the total is the pct written above each bar.
  const maior = Math.max(1, ...comp.map(({ centavos }) => centavos))
  const barras = comp.map(
    ({ rotulo, centavos, pct }) =>
      `<div class="iv-bar"><div class="iv-bar-cab"><span>${escaparHtml(rotulo)}</span><b>${escaparHtml(pct)}</b></div><div class="iv-trilho"><div class="iv-enche" style="width:${((centavos * 100) / maior).toFixed(2)}%"></div></div></div>`,
  )
  return `<div class="iv-barras iv-q${comp.length}">${barras.join('')}</div>`
}

function legendas(comp: readonly ParteDaComposicao[], classes: string): string {
  const html = comp.map(
    ({ rotulo, pct }, i) =>
      `<div class="iv-legenda"><span class="iv-cor" style="opacity:${opacidadeDaParte(i)}"></span><span><b>${escaparHtml(pct)}</b>${escaparHtml(rotulo)}</span></div>`,
  )
  // --n feeds the column count in the css, capped there at 4. It can't be 0, because repeat(0) is
  // invalid and the grid rule would be lost.
  return `<div class="${classes}" style="--n:${Math.max(1, comp.length)}">${html.join('')}</div>`
}

function pilhaDaComposicao({ comp }: NumerosDoInvestimento): string {
  // Here widths are shares of the sum and fill the row. The 3px gaps come on top of that 100%, and
  // the slices shrink as flex items to make room.
  const soma = somaDas(comp)
  const fatias = comp.map(
    ({ centavos }, i) =>
      `<div class="iv-fatia" style="width:${((centavos * 100) / soma).toFixed(3)}%;opacity:${opacidadeDaParte(i)}"></div>`,
  )
  return `<div><div class="iv-pilha">${fatias.join('')}</div>${legendas(comp, 'iv-legendas')}</div>`
}

/**
 * In units of the 200 × 200 viewBox. With a stroke 34 wide, the ring reaches 80 + 17 = 97 from the
 * centre, so a larger radius or stroke would soon be cut off at 100.
 */
const RAIO_DO_ANEL = 80
const VOLTA = 2 * Math.PI * RAIO_DO_ANEL

function roscaDaComposicao({ comp }: NumerosDoInvestimento): string {
  const soma = somaDas(comp)
  // A single part gets no gap and closes the ring.
  const vao = comp.length > 1 ? 1.6 : 0
  const anel = `cx="100" cy="100" r="${RAIO_DO_ANEL}"`
  let antes = 0
  // Each arc is a full circle with one dash: traco is drawn, the rest of the turn is blank, and
  // the negative offset pushes the start past the earlier parts. The rotation makes the first one
  // begin at the top. For two equal halves, tamanho is 251.33, the dash 249.73 and the blank
  // 252.93. The floor of 0.1 keeps a tiny part from getting a negative dash once the gap is taken
  // off.
  const arcos = comp.map(({ centavos }, i) => {
    const tamanho = (centavos / soma) * VOLTA
    const traco = Math.max(0.1, tamanho - vao)
    const arco = `<circle class="iv-arco" ${anel} stroke-dasharray="${traco.toFixed(2)} ${(VOLTA - traco).toFixed(2)}" stroke-dashoffset="${(-antes).toFixed(2)}" transform="rotate(-90 100 100)" opacity="${opacidadeDaParte(i)}"/>`
    // Adds the full share, not the shortened dash, so the gaps don't pile up and shift later arcs.
    // It also means the parts must be visited in order.
    antes += tamanho
    return arco
  })
  // The strict comparison keeps the first part on a tie. With no parts the result is undefined and
  // the centre stays blank.
  const maior = comp.reduce<ParteDaComposicao | undefined>(
    (ate, parte) => (!ate || parte.centavos > ate.centavos ? parte : ate),
    undefined,
  )
  const centro = maior ? `<b>${escaparHtml(maior.pct)}</b>${escaparHtml(maior.rotulo)}` : ''
  return `<div class="iv-rosca"><div class="iv-anel"><svg viewBox="0 0 200 200" aria-hidden="true"><circle class="iv-fundo-anel" ${anel}/>${arcos.join('')}</svg><div class="iv-centro">${centro}</div></div>${legendas(comp, 'iv-legendas iv-leg-col')}</div>`
}

export const investimento: LayoutDeSlide = {
  id: 'investimento',
  nome: 'Investimento',
  grupo: 'Dados da proposta',
  descricao: 'O valor mensal, quanto dá por pessoa e do que ele é feito.',
  variantes: [
    { id: 'barras', nome: 'Com barras' },
    { id: 'simples', nome: 'Só o valor' },
    { id: 'empilhada', nome: 'Barra única' },
    { id: 'rosca', nome: 'Com rosca' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'frase', rotulo: 'Frase de baixo', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Investimento mensal' },
    titulo: { t: 'texto', v: 'O valor, e do que ele é feito' },
    frase: { t: 'texto', v: 'Folgas, férias e faltas já estão cobertas. Válido até {{validade.data}}.' },
  }),
  // Returns the reason the slide can't be shown, or null when it can. No data at all isn't a
  // reason, because render has a notice for that case. The checks go from the most basic gap to
  // the last, so the message names the first thing to fill in. A NaN total fails the > 0 test and
  // gets the final message.
  indisponivel({ dados }) {
    if (!dados) return null
    if (!dados.r.linhas.length) return 'A proposta ainda não tem postos: sem eles não há valor.'
    if (!dados.r.completo) return 'Falta o preço de alguma função: o total ainda não fecha.'
    return totalMensalDaProposta(dados.d, dados.r) > 0
      ? null
      : 'O total da proposta não é um valor válido: confira o cálculo antes de apresentar.'
  },
  css,
  render(contexto) {
    const { slide, txt, puro } = contexto
    const { variante } = slide
    const titulo = puro('titulo')
    // Title and sentence count together: above 260 characters iv-aperto reduces the total, the
    // bars and the sentence to make room.
    const aperto = titulo.length + puro('frase').length > 260 ? ' iv-aperto' : ''
    const cabecalho = txt('rotulo', 'tk-rotulo') + txt('titulo', 'tk-tit', 'h2')
    // Every return goes through raiz, so the notice and each variant get the same heading and the
    // same shrinking.
    const raiz = (dentro: string) =>
      encolhido(
        `<div class="dc-raiz ${classeDoTitulo(titulo)}${aperto}">${cabecalho}${dentro}</div>`,
        escalaDosRecuos(contexto),
      )
    const numeros = numerosDoInvestimento(contexto)
    if (!numeros)
      return raiz(
        avisoSemDados('O investimento da proposta entra aqui, calculado: total, valor por pessoa e composição.'),
      )

    // The limit is in centavos: from R$ 100.000,00 up, the total drops from 112px to 84px, or from
    // 190px to 140px in simples, because it may not wrap.
    const longo = numeros.total >= 10_000_000 ? ' iv-longo' : ''
    const total = `<div class="tk-num iv-total${longo}">${valorEmDestaque(numeros.total)}</div>`
    const porMes = '<div class="iv-mes">por mês</div>'
    const linhas = porPessoaEDesconto(numeros)
    const frase = txt('frase', 'iv-frase')
    if (variante === 'simples') return raiz(total + porMes + linhas + frase)
    const legenda = '<div class="iv-cap">Total mensal</div>'
    if (variante === 'empilhada')
      return raiz(
        `<div class="iv-corpo2"><div class="iv-topo"><div class="iv-num">${legenda}${total}</div><div>${linhas}</div></div>${pilhaDaComposicao(numeros)}</div>${frase}`,
      )
    // Any variant not handled so far draws bars, so barras needs no test of its own.
    const grafico = variante === 'rosca' ? roscaDaComposicao(numeros) : barrasDaComposicao(numeros)
    return raiz(
      `<div class="iv-corpo"><div class="iv-num">${legenda}${total}${porMes}${linhas}</div>${grafico}</div>${frase}`,
    )
  },
}
