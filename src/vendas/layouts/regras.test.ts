/*
 * Checks the slide layouts mostly through the HTML they produce and the reasons they give for
 * being unavailable. One broad test draws the whole catalogue in the formats, modes and variants
 * it declares; the others fix single rules about dates, prices, posts, contacts and measured
 * results. Test data comes from dadosDeTeste and is wrapped by contextoDeTeste, with overrides for
 * the case at hand, so the tests share no altered state.
 */
import { expect, test } from 'vitest'
import { htmlDoSlide } from '../apresentacao/comporSlide'
import { deckPadrao, novoSlide } from '../apresentacao/deck'
import { CHAVES_DOS_FORMATOS } from '../apresentacao/formatos'
import { contextoDeTeste, dadosDeTeste } from '../apresentacao/paraTestes'
import { slidesQueSaem } from '../apresentacao/slidesDoDeck'
import { composicaoDoDocumento } from '../propostas/dadosDoDocumento'
import type { DadosDoDocumento } from '../propostas/tipos'
import { catalogoDeLayouts, layoutsPorId } from './catalogo'
import { cronograma, dataDaEtapa, diasDaEtapa } from './cronograma'
import { postosPorHorario } from './dimensionamento'
import { iconeDoMeio, meiosDoContato } from './fechamento'
import { barrasDaComposicao, investimento, numerosDoInvestimento, valorEmDestaque } from './investimento'
import { postos } from './postos'
import { fatosMedidos, mesDoPeriodo, provaReal } from './provaReal'

test('todo layout se desenha no estúdio e no papel, com e sem proposta, e diz o que falta', () => {
  for (const formato of CHAVES_DOS_FORMATOS)
    for (const modo of ['editor', 'papel'] as const)
      for (const layout of catalogoDeLayouts)
        for (const { id } of layout.variantes) {
          // Fills the declared slots as empty, the case most likely to leave holes in the markup.
          const slide = novoSlide(
            's',
            layout.id,
            id,
            Object.fromEntries(layout.espacos.map(e => [e.chave, { t: 'vazio' }])),
          )!
          // The context helper supplies a proposal by default, so dados has to be taken out to get
          // a context without one.
          const { dados: _, ...semProposta } = contextoDeTeste([slide], { deck: { formato }, modo })
          // The second context does have a proposal, but one with no posts.
          for (const contexto of [semProposta, { ...semProposta, dados: dadosDeTeste([]) }]) {
            const html = htmlDoSlide(contexto, slide, 1, 1, layout)
            // These words are what a missing value, a bad calculation or an object leaves behind
            // when put into a template string.
            expect(html, `${layout.id} ${id} ${modo}`).not.toMatch(/undefined|NaN|Infinity|\[object/)
            if (modo === 'editor') expect(html, `${layout.id} ${id}`).toContain('data-espaco')
          }
        }
})

// 31 January 2027 is a Sunday, so one day later must cross into February and fall on a Monday.
// Spaces and lower case are accepted in the mark; 366 days is already too far, and a mark that is
// not D+ and a number gives no date.
test.each([
  ['D+0', { ddmm: '31/01', dia: '31', mes: 'jan', semana: 'dom' }],
  [' d + 1 ', { ddmm: '01/02', dia: '01', mes: 'fev', semana: 'seg' }],
  ['D+366', null],
  ['D+1000', null],
  ['Semana 2', null],
])('a etapa %j de uma proposta de 31 de janeiro', (marca, data) =>
  expect(dataDaEtapa('2027-01-31T10:00', marca)).toEqual(data),
)

test('sem a emissão, a etapa guarda só a marca', () => {
  // The day count needs just the mark, while the date also needs the day of issue.
  expect(diasDaEtapa('D+5')).toBe(5)
  expect(dataDaEtapa('', 'D+5')).toBeNull()
})

test('com o começo do contrato marcado, o cronograma não põe o primeiro turno noutro dia', () => {
  // Counted from 1 December, 16/12 is fifteen days later. The first expectation proves that the
  // date normally appears, so its absence in the second one means something.
  const desenhar = (d: Partial<DadosDoDocumento>) =>
    htmlDoSlide(
      contextoDeTeste([], { dados: dadosDeTeste([], { emitidaEm: '2026-12-01', ...d }) }),
      novoSlide('s', 'cronograma', 'horizontal')!,
      1,
      1,
      cronograma,
    )
  expect(desenhar({})).toContain('16/12')
  expect(desenhar({ inicioVigencia: '2026-12' })).not.toMatch(/16\/12|contadas da emissão/)
})

test('a conta das pessoas mostra também as que vieram do comparador', () => {
  const pedidas = { cargo: 'Vigilante', quantidade: 3, jornada: '12x36', modo: 'pessoas' as const }
  // The two entries differ only in coberturaNasPessoas. Matching against an array also checks its
  // length, so they must come out as a single row.
  const dados = dadosDeTeste([{ ...pedidas, coberturaNasPessoas: true }, pedidas])
  expect(postosPorHorario({ dados })).toMatchObject([{ pessoas: 3, texto: expect.stringMatching(/^3 pessoas na/) }])
})

test('numa proposta só com o obrigatório, os slides de sempre não deixam frases com buracos', () => {
  // Covers the different ways a field can be missing: undefined, null and an empty string.
  const d = { local: undefined, supervisor: null, convencao: null, assinante: null, abertura: '', indicadores: null }
  const { r, marca } = dadosDeTeste()
  const { dados, T } = composicaoDoDocumento({ ...dadosDeTeste(undefined, d).d }, r, { ...marca, empresa: 'Atalaia' })
  const contexto = contextoDeTeste([], { deck: deckPadrao(), dados, T })
  // Tags are stripped so that the patterns see the text a reader would see. The total of 9 slides
  // is a fixed value for drawing and is not checked.
  const textos = slidesQueSaem(contexto, layoutsPorId)
    .map((slide, i) => htmlDoSlide(contexto, slide, i + 1, 9, layoutsPorId.get(slide.layout)).replace(/<[^>]+>/g, ''))
    .join('\n')
  // Without this line the next check would also pass on empty output. A space before a comma or
  // full stop is the trace of a blank value inside a sentence.
  expect(textos).toContain('Condomínio Jardim das Acácias')
  expect(textos).not.toMatch(/Supervisor do contrato|Fale com quem responde| [,.]/)
})

test('os meios de um contato se reconhecem pelo que são', () => {
  // Three different separators split the contact. A word that is no recognised channel gives no
  // icon of its own beside the others, but standing alone it is kept as a message.
  const meios = meiosDoContato('(21) 99999-0000 · ana@exemplo.com | www.exemplo.com.br; plantão')
  expect(meios.map(iconeDoMeio)).toEqual(['phone', 'mail', 'globe'])
  expect(meiosDoContato('plantão').map(iconeDoMeio)).toEqual(['message-circle'])
})

test('o investimento parte do total com desconto e mostra só as partes que existem', () => {
  const dados = dadosDeTeste()
  const { total, porPessoa, pessoas, comp } = numerosDoInvestimento({ dados })!
  // The test proposal carries a discount of 120,000 cents, and the price per person is calculated
  // after taking it off.
  expect(total).toBe(dados.r.totalMensalCentavos - 120_000)
  expect(porPessoa).toBe(Math.round(total / pessoas))
  expect(comp.every(({ centavos, pct }) => centavos > 0 && /^\d+,\d%$/.test(pct))).toBe(true)
  // The bar width is CSS and needs a decimal point, unlike the percentages shown to the client,
  // which use a comma.
  expect(barrasDaComposicao({ total, porPessoa, pessoas, desconto: 0, comp })).toContain('width:100.00%')
  // The amount is in cents: 12,345,678 splits into 123.456 and ,78.
  expect(valorEmDestaque(123_456_78)).toBe('<span class="dc-moeda">R$</span>123.456<span class="dc-cent">,78</span>')
})

test('uma proposta que não fecha fica sem o slide do valor, com o motivo', () => {
  // Goes through the states in turn: no posts, an incomplete price, a discount larger than the
  // total, and last the default proposal, which must give no reason at all.
  const semPostos = contextoDeTeste([], { dados: dadosDeTeste([]) })
  expect(postos.indisponivel!(semPostos)).toBe('A proposta ainda não tem postos.')
  expect(investimento.indisponivel!(semPostos)).toMatch(/sem eles não há valor/)
  const semPreco = dadosDeTeste()
  semPreco.r.completo = false
  expect(investimento.indisponivel!(contextoDeTeste([], { dados: semPreco }))).toMatch(/ainda não fecha/)
  const deGraca = dadosDeTeste(undefined, { descontoCentavos: 99_999_999 })
  expect(investimento.indisponivel!(contextoDeTeste([], { dados: deGraca }))).toMatch(/não é um valor válido/)
  expect(investimento.indisponivel!(contextoDeTeste([]))).toBeNull()
})

test('a tabela dos postos soma as colunas certas quando mostra o armamento', () => {
  const vigilante = { cargo: 'Vigilante', quantidade: 2, jornada: '12x36', modo: 'pessoas' as const }
  // One armed entry is enough to bring in the column, so the other must then say Desarmado and the
  // label cell of the total must span four columns.
  const dados = dadosDeTeste([{ ...vigilante, armamento: 'nao-letal' }, vigilante])
  const html = htmlDoSlide(contextoDeTeste([], { dados }), novoSlide('s', 'postos', 'comValor')!, 1, 1, postos)
  expect(html).toMatch(/<td>Arma não letal<\/td>.*<td>Desarmado<\/td>/)
  expect(html).toContain('colspan="4"')
})

test('as linhas da tabela dos postos somam o total que o cliente lê nela', () => {
  const dados = dadosDeTeste()
  const estrutura = { detalhe: {} } as NonNullable<typeof dados.r.estrutura>
  // Raises the total by 150,000 cents without touching the posts, so the table has to account for
  // the difference in its rows.
  dados.r = { ...dados.r, estrutura, totalMensalCentavos: dados.r.totalMensalCentavos + 150_000 }
  const html = htmlDoSlide(contextoDeTeste([], { dados }), novoSlide('s', 'postos', 'comValor')!, 1, 1, postos)
  // Removing all but the digits turns an amount such as 1.234,56 into 123456 cents, which avoids
  // decimal sums. The minus sign is captured apart so that deductions count as negative.
  const valores = [...html.matchAll(/tk-dir">(-?)R\$\s([\d.,]+)</g)].map(
    ([, sinal, valor]) => Number(valor!.replace(/\D/g, '')) * (sinal ? -1 : 1),
  )
  // The last amount is the total and the ones before it are its parts.
  expect(valores.slice(0, -1).reduce((soma, valor) => soma + valor, 0)).toBe(valores.at(-1))
})

test('dois postos iguais numa linha contam-se como dois', () => {
  const portaria = {
    cargo: 'Porteiro',
    jornada: '12x36',
    horaInicio: '07:00',
    horaFim: '07:00',
    turno: '07:00 às 07:00',
  }
  // The intersection with an empty object removes undefined from the optional parameter, which
  // lets it be spread as a list.
  const legenda = (...itens: Parameters<typeof dadosDeTeste>[0] & {}) =>
    htmlDoSlide(contextoDeTeste([], { dados: dadosDeTeste(itens) }), novoSlide('s', 'postos', 'numero')!, 1, 1, postos)
  // From 07:00 to 07:00 is 24 hours, so two posts make 48. The same quantity counted as people
  // fills one post.
  expect(legenda({ ...portaria, quantidade: 2, modo: 'posto' })).toMatch(
    /em 2 postos, 48 horas por dia.*<b>Porteiro<\/b> · 2 postos</,
  )
  expect(legenda({ ...portaria, quantidade: 2, modo: 'pessoas' })).toContain('em 1 posto, 24 horas por dia')
})

test('só se prova o que foi medido, e o slide sem medição some calado', () => {
  // The missing rounds and coverage must leave a list with a single fact.
  const fatos = (soPeloRosto: boolean) =>
    fatosMedidos({ de: '2026-05', ate: '2026-07-31', pontualidade: { pct: 98, base: 1234, soPeloRosto } })
  expect(fatos(true)).toMatchObject([{ valor: '98,0%', base: '1.234 entradas, no ponto com reconhecimento facial' }])
  expect(fatos(false)).toMatchObject([{ base: '1.234 entradas, no ponto' }])
  // Month 00 does not exist, so the text is expected back as it came.
  expect(['2026-05', '2026-07-31', '2026-00'].map(mesDoPeriodo)).toEqual(['maio/2026', 'jul./2026', '2026-00'])
  const semMedicao = contextoDeTeste([], { dados: dadosDeTeste(undefined, { indicadores: null }) })
  expect(provaReal.indisponivel!(semMedicao)).toBeTruthy()
  expect(provaReal.foraEmSilencio).toBe(true)
})
