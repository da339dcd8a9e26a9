/*
 * Tests the proposal's rules without a browser or server: copying, validity, templates, pricing
 * across changes in the law, the printed document, readiness, tax warnings and the company's tax
 * regime. Most cases start from the same small proposal and pricing rules and change one or two
 * fields, so each difference in the result can be traced to that change. The day is passed in and
 * not read from the clock, which keeps the expected dates and prices stable.
 */
import { expect, test } from 'vitest'
import type { Cargo } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { avisosFiscaisDaProposta } from './avisosFiscais'
import { composicaoDoDocumento, dadosDoDocumento, regimesDaProposta } from './dadosDoDocumento'
import { montarDocumentoDaProposta } from './documentoDaProposta'
import { comecarProposta, escolherEmpresa, regimeAoGravar } from './empresaDaProposta'
import { diasDeValidadeRestantes, resumoDosPostos } from './leituraDaProposta'
import { aplicarModelo, MODELOS_DE_PROPOSTA, postosDoModelo } from './modelosDeProposta'
import { duplicarProposta, novaProposta } from './novaProposta'
import { parametrosDaProposta, precificarProposta, type RegrasDoPreco } from './precoDaProposta'
import { passosDaProposta } from './prontidao'
import type { Proposta } from './tipos'

/**
 * The default salary is in cents: 200_000 is R$ 2.000,00.
 */
const cargo = (nome: string, salarioBaseCentavos = 200_000): Cargo => ({ nome, salarioBaseCentavos })
/**
 * These rules are shared by the tests, which spread them into new objects when they need another
 * day, convention or legal base.
 */
const regras: RegrasDoPreco = {
  config: { cargos: [cargo('Vigilante'), cargo('Porteiro')], comercial: { modoTributo: 'calculado' } },
  convencoes: [],
  dia: '2026-06-10',
  baseLegal: fonteDaBase(),
}
/**
 * A night shift, from 19:00 to 07:00, so the base case includes the night additional that several
 * tests look for.
 */
const vigia = {
  cargo: 'Vigilante',
  quantidade: 2,
  modo: 'pessoas',
  jornada: '12x36',
  horaInicio: '19:00',
  horaFim: '07:00',
} as const
/**
 * No prazoContratoMeses is given. The expected results below, 6 months in 2026 and 6 in 2027, show
 * that a contract without one counts as 12 months.
 */
const proposta: Proposta = { id: 'p', status: 'Rascunho', itens: [vigia], inicioVigencia: '2026-07' }

test('a cópia não leva o que é do registro, do cliente nem do contador, nem um começo que já passou', () => {
  const aceita = {
    ...proposta,
    status: 'Aceita',
    numero: '2026/0001',
    tokenPublico: 'x',
    aceite: { nome: 'Ana', totalMensalCentavos: 1, em: '' },
    descontoPct: 5,
    gerenciadoPelaCentral: {},
  } as Proposta
  // The expected copy is a brand new proposal plus the items and the discount; comparing whole
  // objects means any other field carried over fails the test.
  const copia = { ...novaProposta(), itens: [vigia], descontoPct: 5 }
  // On 31 July the start month 2026-07 is still the current one and is kept; one day later it is
  // past and dropped.
  expect(duplicarProposta(aceita, '2026-07-31')).toEqual({ ...copia, inicioVigencia: '2026-07' })
  expect(duplicarProposta(aceita, '2026-08-01')).toEqual(copia)
})

test('a validade conta do dia do envio', () => {
  const valores = { totalMensalCentavos: 1, totalAnualCentavos: 12, pessoas: 1, enviadaEm: '2026-03-01' }
  const em = (instante: string) => diasDeValidadeRestantes({ valores }, Date.parse(instante))
  // Validity defaults to 60 days: from 1 March, 29 April leaves 1, 30 April leaves 0 and 1 May
  // gives -1. Noon UTC keeps the date the same in Brazilian time zones.
  const dias = ['2026-03-01', '2026-04-29', '2026-04-30', '2026-05-01'].map(dia => em(`${dia}T12:00:00Z`))
  // Adding 0 turns a possible -0 into 0, which toEqual would otherwise treat as different.
  expect(dias.map(n => n! + 0)).toEqual([60, 1, 0, -1])
  expect(diasDeValidadeRestantes({})).toBeNull()
  // So many days go far beyond the latest date a JavaScript Date can hold, yet the count must
  // still be a positive number and not NaN.
  expect(diasDeValidadeRestantes({ valores, validadeDias: 21_999_990_000 })).toBeGreaterThan(0)
  // A quantity of 0 is summarised as 1, and an item whose cargo is blank is left out.
  expect(
    resumoDosPostos({ itens: [vigia, { ...vigia, cargo: 'Porteiro', quantidade: 0 }, { ...vigia, cargo: ' ' }] }),
  ).toBe('2 vigilante · 1 porteiro')
})

test('o modelo usa o cargo que a empresa tem, e diz o que trocou ou deixou de fora', () => {
  const industria = MODELOS_DE_PROPOSTA.find(({ id }) => id === 'industria')!
  // The exact name exists but is inactive, so it must not be used; 'Vigilante Líder' comes first
  // in the list and must still lose to 'Vigilante I'.
  const lidos = postosDoModelo(industria, [
    cargo('Vigilante Líder'),
    cargo('Vigilante I'),
    { ...cargo('Vigilante'), ativo: false },
  ])
  expect(lidos.itens.map(item => item.cargo)).toEqual(['Vigilante I'])
  // A substitution is reported with both names, while a cargo with no counterpart is reported with
  // its family and gets no item.
  expect([lidos.trocas, lidos.semCargo]).toEqual([
    [{ pediu: 'Vigilante', usou: 'Vigilante I' }],
    [{ pediu: 'Bombeiro Civil', familia: 'bombeiro' }],
  ])
  // With no cargos registered at all, the template still leaves one item with a blank cargo to be
  // filled in, along with two warnings.
  const { mudanca, avisos } = aplicarModelo(industria, [])
  expect([mudanca.itens!.map(item => item.cargo), avisos.length]).toEqual([[''], 2])
})

test('a proposta diz o preço antes e depois de a jornada da lei diminuir, e cobra o último', () => {
  const { nasViradas, negociacao } = precificarProposta({ ...proposta, descontoPct: 1 }, regras)
  const [antes, depois] = nasViradas!.pontos
  // The contract crosses the change from 44 to 42 weekly hours on 16 December 2026. The price
  // after it is the one negotiated, so the amount charged is already the higher one.
  expect([antes, depois]).toMatchObject([
    { de: '2026-07-01', horasSemanais: 44 },
    { de: '2026-12-16', horasSemanais: 42, mensalCentavos: negociacao.precoNegociadoCentavos },
  ])
  expect(antes!.mensalCentavos).toBeLessThan(depois!.mensalCentavos)
  // Three months from July end in September, before the change, so there is nothing to show.
  expect(precificarProposta({ ...proposta, prazoContratoMeses: 3 }, regras).nasViradas).toBeNull()
})

test('o contrato que começa em 2027 já se vende sem PIS e COFINS, e o documento diz cada ano', () => {
  const total = (mudanca: Partial<Proposta>) => precificarProposta({ ...proposta, ...mudanca }, regras)
  const em2026 = total({})
  const em2027 = total({ inicioVigencia: '2027-01' })
  // The same posto costs less when the contract starts in 2027, because PIS and COFINS are no
  // longer in the price.
  expect(em2027.negociacao.precoNegociadoCentavos).toBeLessThan(em2026.negociacao.precoNegociadoCentavos)
  const [primeiro, segundo] = em2026.porAno!
  // Twelve months from July 2026 split into 6 and 6. The negotiated price is that of the first
  // year, and the second is shown as cheaper.
  expect([primeiro, segundo]).toMatchObject([
    { ano: 2026, meses: 6, mensalCentavos: em2026.negociacao.precoNegociadoCentavos },
    { ano: 2027, meses: 6, temPisCofins: false },
  ])
  expect(segundo!.mensalCentavos).toBeLessThan(primeiro!.mensalCentavos)
  const noSimples = total({ regime: 'simples', inicioVigencia: '2027-01' })
  // Under Simples, a start in 2027 has no known tax yet: there is no yearly breakdown, and the
  // first pending item must mention Simples.
  expect([noSimples.porAno, noSimples.resultado.pendencias[0]?.oQueFalta]).toEqual([
    null,
    expect.stringContaining('Simples'),
  ])
  // O ano de que ainda não se sabe o imposto não se promete sem ele.
  const atravessa = total({ regime: 'simples', inicioVigencia: '2026-12' })
  // Starting in December 2026 the price is complete, since the first year's tax is known, but the
  // breakdown is withheld because 2027 is not.
  expect([atravessa.resultado.completo, atravessa.porAno]).toEqual([true, null])
  expect(atravessa.resultado.avisos.at(-1)?.texto).toMatch('O imposto de 2027 ainda não está na tabela')
})

test('num percentual só, o que vem por fora sai da base de quem faz a conta, também com o prazo apagado', () => {
  // A copy of the legal base without its IBS rows, to see what happens when the rate is not there
  // to be read.
  const semIbs = {
    ...regras.baseLegal,
    linhas: regras.baseLegal.linhas.filter(({ chave }) => !/^reforma.ibs/.test(chave)),
  }
  // A term of 0, as left by a cleared field, still yields 12 months. Index 1 of porFora is IBS, as
  // CBS comes first.
  const ibsDe2027 = (baseLegal: RegrasDoPreco['baseLegal']) =>
    precificarProposta(
      { ...proposta, modoTributo: 'unico', inicioVigencia: '2027-01', prazoContratoMeses: 0 },
      { ...regras, baseLegal },
    ).porAno!.map(({ meses, porFora }) => [meses, porFora[1]!.pct])
  // With the row present the rate is 0.1; without it the result is null, so an unknown rate is not
  // presented as zero.
  expect([ibsDe2027(regras.baseLegal), ibsDe2027(semIbs)]).toEqual([[[12, 0.1]], [[12, null]]])
})

// The columns are regime, start month, the taxes charged on top in the last year, and the number
// of warnings to the seller. Twelve months from 2026-11 reach 2027 and so bring CBS and IBS, while
// twelve from 2026-01 end in December 2026 and bring none.
test.each([
  ['presumido', '2027-01', ['CBS', 'IBS'], 1],
  ['presumido', '2026-11', ['CBS', 'IBS'], 1],
  ['presumido', '2026-01', [], 0],
  ['simples', '2027-01', [], 0],
] as const)('num percentual só, no regime %s desde %s, vem por fora %j', (regime, inicioVigencia, porFora, avisos) => {
  const preco = precificarProposta({ ...proposta, regime, modoTributo: 'unico', inicioVigencia }, regras)
  // at(-1) looks at the last year of the contract; a null porAno, as when there is no breakdown,
  // counts as an empty list.
  expect(preco.porAno?.at(-1)?.porFora.map(({ rotulo }) => rotulo) ?? []).toEqual(porFora)
  const aoVendedor = preco.resultado.avisos.filter(({ texto }) => /^O percentual de tributo informado/.test(texto))
  expect(aoVendedor).toHaveLength(avisos)
})

test('um posto sem horário, ou com ele pela metade, avisa que o adicional noturno ficou de fora', () => {
  const avisos = (horaInicio: string | undefined) =>
    precificarProposta({ ...proposta, itens: [{ ...vigia, horaInicio }] }, regras)
      .resultado.avisos.map(({ texto }) => texto)
      .filter(texto => texto.includes('noturno'))
  // '19:' gives one warning, exactly like a missing hour, and only the complete '19:00' gives
  // none.
  expect([avisos(undefined), avisos('19:'), avisos('19:00')].map(({ length }) => length)).toEqual([1, 1, 0])
})

test('a convenção que acabou continua no preço, e a proposta diz até quando valeu', () => {
  const convencoes = [{ id: 'cct', nome: 'CCT', vigenteDe: '2025-01-01', vigenteAte: '2026-06-10' }]
  const comConvencao = { ...proposta, convencao: { id: 'cct', nome: 'CCT', sindicato: '', dataBase: '' } }
  const avisos = (dia: string) =>
    precificarProposta(comConvencao, { ...regras, convencoes, dia }).resultado.avisos.map(({ texto }) => texto)
  const acabou = expect.stringContaining('valeu até 10/06/2026, e o preço usa os salários dela. Escolha a de agora')
  // The last day of validity is inclusive: on 10 June, the very vigenteAte, there is no warning,
  // and on 11 June it appears.
  expect(avisos('2026-06-10')).not.toContainEqual(acabou)
  expect(avisos('2026-06-11')).toContainEqual(acabou)
})

test('o papel fecha com o preço negociado, e não deixa passar HTML de ninguém', () => {
  // Markup is put in the client's name and in the opening sentence, the two free texts that must
  // come out escaped.
  const comDesconto: Proposta = {
    ...proposta,
    descontoPct: 10,
    clienteNome: '<b>Solar</b>',
    abertura: '<script>x</script>',
  }
  const preco = precificarProposta(comDesconto, regras)
  const dados = dadosDoDocumento({
    proposta: comDesconto,
    preco,
    textos: { textos: { 'cond.clausula': 'Só **isto**.' }, ocultos: ['titulo.medicao'] },
    indicadores: null,
    regimes: regimesDaProposta(comDesconto, preco.parametros),
    enderecoDoPortal: 'https://portal.exemplo.com/x',
    hoje: '2026-06-10',
  })
  // Without a numero the document calls itself 'rascunho', and of the portal's address only the
  // host is shown.
  expect(dados).toMatchObject({ numero: 'rascunho', regimeDeclarado: 'Lucro Presumido', portal: 'portal.exemplo.com' })
  const marca = { empresa: 'Atalaia', cor: '#123456' }
  const html = montarDocumentoDaProposta(dados, preco.resultado, marca)
  // The number is formatted as in the document, from cents to reais with two decimals and no
  // currency sign.
  const valor = (preco.negociacao.precoNegociadoCentavos / 100).toLocaleString('pt-BR', { minimumFractionDigits: 2 })
  // Splitting gives one piece more than there are occurrences, so more than 2 pieces means the
  // price appears at least twice.
  expect(html.split(valor).length).toBeGreaterThan(2)
  // The double asterisks are the one form of emphasis that becomes HTML here; tags typed by a
  // person do not.
  expect(html).toContain('Só <b>isto</b>.')
  expect(html).toContain('&lt;script&gt;x')
  // The heading belongs to 'titulo.medicao', which was listed in ocultos above.
  expect(html).not.toContain('Como medimos o serviço')
  expect(html).not.toContain('<b>Solar')
  // Sixty days from 10 June: 20 reach 30 June, 31 more reach 31 July and the last 9 give 9 August.
  expect(composicaoDoDocumento(dados, preco.resultado, marca).dados.valores['validade.data']).toBe('09/08/2026')
})

test('a lista de prontidão e os avisos seguem o que a proposta tem', () => {
  const { resultado } = precificarProposta(proposta, regras)
  const { prontos, passos, conteudo } = passosDaProposta({ clienteId: 'c', abertura: ' ' }, resultado)
  // The opening sentence is a single space and does not count, and supervisor and convencao are
  // absent, so 2 of the steps are ready.
  expect([prontos, passos.filter(({ pronto }) => pronto).map(({ id }) => id)]).toEqual([2, ['cliente', 'postos']])
  expect(conteudo).toContain('Remuneração aberta por função (com o adicional noturno)')
  expect(conteudo).not.toContain('Atribuições do porteiro / controlador')

  // The IRPJ and CSLL percentage is fixed here so that the warning about it does not depend on the
  // default parameters.
  const parametros = { ...parametrosDaProposta(proposta, regras), irpjCsllPresumidoPct: 7.68 }
  // The null stands for no company, which keeps the company regime warning out of these lists.
  const titulos = (itens: Proposta['itens'], regime = parametros.regime) =>
    avisosFiscaisDaProposta({ itens }, { ...parametros, regime }, null).map(({ titulo }) => titulo)
  expect(titulos([vigia])).toEqual(['IRPJ + CSLL do Lucro Presumido'])
  expect(titulos([vigia], 'real')).toEqual(['Vigilância é cumulativa mesmo no lucro real'])
  // An item without a cargo is not yet a service that can be judged, so no tax warning appears.
  expect(titulos([{ ...vigia, cargo: '' }])).toEqual([])
})

// The columns are the company's regime, the proposal's regime, the tax mode and the expected
// warning. With a single percentage, real against presumido gives none, though the same pair does
// when taxes are calculated. Simples still differs there, because of the payroll charges. A
// company with no regime recorded gives no warning.
test.each([
  [
    'presumido',
    'simples',
    'calculado',
    'A empresa é do Lucro Presumido, e o preço usa os tributos do Simples Nacional.',
  ],
  ['real', 'presumido', 'calculado', 'A empresa é do Lucro Real, e o preço usa os tributos do Lucro Presumido.'],
  ['simples', undefined, 'unico', 'A empresa é do Simples Nacional, e o preço usa os encargos do Lucro Presumido.'],
  ['real', 'presumido', 'unico', null],
  ['simples', 'simples', 'calculado', null],
  [undefined, 'simples', 'calculado', null],
] as const)('a empresa é do regime %s e o preço do %s (%s): %s', (regimeTributario, regime, modoTributo, aviso) => {
  const parametros = parametrosDaProposta({ ...proposta, regime, modoTributo }, regras)
  const doRegime = avisosFiscaisDaProposta({ itens: [vigia] }, parametros, { regimeTributario }).find(
    ({ titulo }) => titulo === 'Regime da empresa',
  )
  expect(doRegime?.detalhe ?? null).toBe(aviso)
})

test('numa proposta nova, os tributos seguem a empresa até alguém escolher outros', () => {
  const empresas = [
    { id: 'a', regimeTributario: 'presumido' as const },
    { id: 'b', regimeTributario: 'simples' as const },
    { id: 'sem' },
  ]
  const semModo = { config: { ...regras.config, comercial: {} } }
  const cadastros = { empresas, regras: semModo, regimeTravado: false }
  const naA = { empresaId: 'a', regime: 'presumido', modoTributo: 'calculado' } as const
  // With more than one company to choose from, none is picked for the seller.
  expect(comecarProposta(cadastros)).not.toHaveProperty('empresaId')
  // Company b is made inactive, leaving a as the only candidate, and it is then chosen by itself.
  const so = { ...cadastros, empresas: [empresas[0]!, { ...empresas[1]!, ativo: false }] }
  expect(comecarProposta(so)).toMatchObject(naA)
  // These rules already set modoTributo to 'calculado', so the proposal does not repeat it.
  expect(comecarProposta({ ...so, regras })).toMatchObject({ empresaId: 'a', modoTributo: undefined })
  // With the regime locked, the new proposal leaves it undefined but still gets its tax mode.
  expect(comecarProposta({ ...so, regimeTravado: true })).toMatchObject({ regime: undefined, modoTributo: 'calculado' })

  const naB = { ...naA, empresaId: 'b', regime: 'simples' }
  expect(escolherEmpresa(naA, 'b', cadastros)).toEqual(naB)
  // Passing through a company with no regime must not turn the earlier regime into someone's own
  // choice: going on to b still gives b's taxes.
  expect(escolherEmpresa({ ...naA, ...escolherEmpresa(naA, 'sem', cadastros) }, 'b', cadastros)).toEqual(naB)
  // 'real' is not the regime of company a, so someone chose it; changing company then changes the
  // company alone.
  expect(escolherEmpresa({ ...naA, regime: 'real' }, 'b', cadastros)).toEqual({ empresaId: 'b' })
  expect(escolherEmpresa({ ...naA, regime: undefined, modoTributo: 'unico' }, 'b', cadastros)).toEqual({
    empresaId: 'b',
  })
  // Here the regime still matches company a and follows to b, while the single percentage mode is
  // left as it was.
  expect(escolherEmpresa({ ...naA, modoTributo: 'unico' }, 'b', cadastros)).toEqual({
    empresaId: 'b',
    regime: 'simples',
  })

  // Travado, o regime não se escreve, mas o preço já é o da proposta gravada.
  const travados = { ...cadastros, regimeTravado: true }
  const nova = escolherEmpresa({}, 'b', travados)
  // The same new proposal is saved with 'simples' when the regime is locked, and with no regime
  // when it is not.
  expect([nova.regime, regimeAoGravar(nova, travados), regimeAoGravar(nova, cadastros)]).toEqual([
    undefined,
    'simples',
    undefined,
  ])
})
