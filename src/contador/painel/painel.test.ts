/*
 * Exercises the plain functions behind the panel: the health level and its causes, the first steps
 * and the closing checklist. Nothing is rendered or read from a database. A fixed day and a base
 * input with nothing pending keep results independent of the clock, and each case overrides just
 * the fields it is about. Several expectations compare whole Portuguese sentences, so rewording a
 * message in the rules breaks them.
 */
import { expect, test } from 'vitest'
import { diasUteisEntre } from '@/data/calendario/diasUteis'
import { conferenciaDoFechamento } from './fechamento'
import { type EntradaDosPassos, primeirosPassosDoContador } from './primeirosPassos'
import { type EntradaDaSaude, propostaParada, saudeDaCentral } from './saude'

/**
 * A Monday, which matters for the working-day cases below.
 */
const HOJE = '2026-08-10'

/**
 * pedidosEsperando is left out on purpose of the base: it is optional and counts as zero.
 */
const saude = (mudancas: object) =>
  saudeDaCentral({
    leitura: 'pronta',
    obrigacoes: [],
    hoje: HOJE,
    diasUteisAte: dia => diasUteisEntre(HOJE, dia),
    pendenciasQueParamNotaHoje: 0,
    contratosSemEnquadramentoNoMes: 0,
    divergenciasAbertas: 0,
    propostasParadas: 0,
    revisoesDeFonteVencidas: 0,
    ...mudancas,
  } satisfies EntradaDaSaude)

/**
 * Due three days before HOJE, so it is overdue unless the extra fields close it.
 */
const vencida = (campos: object) => ({ obrigacoes: [{ nome: 'FGTS', vencimento: '2026-08-07', ...campos }] })

// The loading case also has an open divergence, to show that loading wins over any cause. A NaN
// count or a null agenda must give 'sem_leitura', not 'ok'.
test.each([
  ['nada pendente', {}, 'ok'],
  ['lendo', { leitura: 'carregando', divergenciasAbertas: 1 }, 'conferindo'],
  ['a leitura falhou', { leitura: 'erro' }, 'sem_leitura'],
  ['uma contagem ilegível', { divergenciasAbertas: Number.NaN }, 'sem_leitura'],
  ['a agenda ilegível', { obrigacoes: null }, 'sem_leitura'],
  ['vencida', vencida({}), 'critico'],
  ['vencida, com o comprovante tirado', vencida({ comprovante: null }), 'critico'],
  ['vencida, com comprovante', vencida({ comprovante: { anexado: true } }), 'ok'],
  ['vencida, mas feita', vencida({ situacao: 'feita' }), 'ok'],
  ['vencida, mas fora da agenda', vencida({ situacao: 'substituida' }), 'ok'],
  ['sem responsável', { centralOrfa: true }, 'atencao'],
])('a saúde: %s', (_, mudancas, nivel) => expect(saude(mudancas).nivel).toBe(nivel))

test('as causas vêm da mais grave para a menos, cada uma com a tela que a resolve', () => {
  // The 17th is exactly five working days away, across a weekend, and still gets a warning; the
  // 18th is the sixth and does not. Dates are listed latest first, so naming 'Primeira' as the
  // first one proves that the rules sort them.
  const dias = { Longe: '18', Segunda: '17', Primeira: '12', Hoje: '10', Ontem: '09' }
  const obrigacoes = Object.entries(dias).map(([nome, dia]) => ({ nome, vencimento: `2026-08-${dia}` }))
  const { causas } = saude({ obrigacoes, contratosSemEnquadramentoNoMes: 1, pedidosEsperando: 2 })
  expect(causas.map(({ tela, filtro, texto }) => [tela, filtro, texto])).toEqual([
    ['agenda', { situacao: 'vencida' }, 'Ontem venceu em 09/08/2026 e não está marcada como feita nem tem comprovante'],
    ['agenda', { situacao: 'a_fazer' }, 'Hoje vence hoje e não está marcada como feita nem tem comprovante'],
    ['contratos', undefined, '1 contrato fatura este mês sem enquadramento fiscal'],
    ['agenda', { situacao: 'a_fazer' }, '2 obrigações vencem em até 5 dias úteis (a primeira: Primeira, 12/08/2026)'],
    ['solicitacoes', { vez: 'contador' }, '2 pedidos de ajuste esperam a sua resposta'],
  ])
})

test('o que venceu antes de o contador começar é uma linha só, de atenção', () => {
  const obrigacoes = ['2026-07-14', '2026-07-07'].map(vencimento => ({ nome: 'FGTS', vencimento }))
  const { nivel, causas } = saude({ obrigacoes, comecouEm: '2026-07-15' })
  expect([nivel, causas.map(({ texto }) => texto)]).toEqual([
    'atencao',
    ['2 obrigações venceram antes de 15/07/2026, quando você começou: confira com quem atendia'],
  ])
  // Starting on the 10th splits the pair: the 7th stays in the summary line, while the 14th
  // becomes an overdue cause of its own.
  expect(saude({ obrigacoes, comecouEm: '2026-07-10' }).causas).toHaveLength(2)
})

test('uma atualização fica parada no oitavo dia', () => {
  // From the 3rd to the 10th are seven days, which is still within the limit; from the 2nd they
  // are eight.
  expect(['2026-08-03', '2026-08-02T23:59:00Z', ''].map(desde => propostaParada(desde, HOJE))).toEqual([
    false,
    true,
    false,
  ])
})

/**
 * 'norte' has no name, so messages must show its id. There is no count for the 'folha' section,
 * yet the step is done because both companies published 'cnpj.fpas'.
 */
const PASSOS: EntradaDosPassos = {
  empresas: [{ id: 'sul', nome: 'Sul' }, { id: 'norte' }],
  publicadasPorChave: { 'cnpj.regime_tributario': ['sul'], 'cnpj.fpas': ['sul', 'norte'] },
  publicadasPorSecao: { contas: 3 },
  agendaComObrigacoes: true,
  contadoresAtivos: null,
  empresasComLinhaDeBase: [],
}

test('os passos pedem todas as empresas, e o que o contador não vê fica a conferir', () => {
  const { passos, pct } = primeirosPassosDoContador(PASSOS)
  expect(passos.filter(({ feito }) => feito).map(({ id }) => id)).toEqual(['empresa', 'folha', 'contas', 'agenda'])
  // Four of nine steps give 44.4, rounded down to 44. Positions 1, 7 and 8 are the tax regime, the
  // other accountants and the baseline.
  expect([pct, passos[1]!.detalhe, passos[7]!.aConferir, passos[8]!.detalhe]).toEqual([
    44,
    'falta: norte',
    true,
    'falta: Sul, norte',
  ])
  // With no companies just the accountants step can be done, and one of nine gives 11.
  expect(primeirosPassosDoContador({ ...PASSOS, empresas: [], contadoresAtivos: 1 })).toMatchObject({
    feitos: 1,
    pct: 11,
  })
})

test.each([
  [[], null, 'a agenda ainda não tem obrigações deste mês — não dá para conferir'],
  [['feita', 'nao_se_aplica', 'substituida'], true, null],
  [['a_fazer', 'feita', undefined, 'a_fazer'], false, '3 ainda a fazer (O0, O2…)'],
])('o fechamento com as obrigações %j', (situacoes, ok, detalhe) => {
  const obrigacoesDoMes = situacoes.map((situacao, i) => ({ nome: `O${i}`, situacao }))
  // rascunhosAbertos is omitted, which is why the third item fails without a detail while the
  // explicit zero in the fourth passes.
  expect(conferenciaDoFechamento({ obrigacoesDoMes, divergenciasAbertas: 2, aguardandoAprovacao: 0 })).toMatchObject([
    { ok, detalhe },
    { ok: false, detalhe: '2 em aberto' },
    { ok: false, detalhe: null },
    { ok: true, detalhe: null },
  ])
})
