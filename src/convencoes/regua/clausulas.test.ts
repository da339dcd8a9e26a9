/*
 * Checks how the clauses of agreements and conventions merge for one person on one date, and what
 * follows from them: night and overtime rates, the before-and-after money comparison, and job
 * guarantees at termination. Nearly all cases go through fontes, which puts the chosen rules into
 * the default config and fixes the month at 2026-05. Clauses are read through emVigor, rates
 * through adicionaisPelaRegua and differences through compararDinheiro. The guarantee cases stand
 * apart: they call garantiasNaSaida directly and need no registry.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { AdicionaisDaVersao, Clausulas, Instrumento, TipoDeGarantia } from '../instrumentos'
import type { ConvencaoDaBiblioteca } from '../tipos'
import { adicionaisPelaRegua, baseDosAdicionais } from './adicionais'
import { compararDinheiro } from './compararDinheiro'
import { garantiasNaSaida, type SaidaAConferir } from './garantias'
import { acordo, convencao, ligadas, SINDICATOS, versoes } from './paraTestes'
import { clausulasDaPessoaNaData } from './reguaDaPessoa'

const pessoa = { cargo: 'Vigilante', empresaId: 'e1' }
/**
 * The only library table, with values unlike the legal fallbacks (192 against 220, 40% against
 * 20%), so an expectation shows which source won.
 */
const convencoes: ConvencaoDaBiblioteca[] = [
  {
    id: 'tabela',
    nome: 'Tabela',
    vigenteDe: '2026-01-01',
    escala12x36: { divisorHora: 192 },
    noturno: { percentual: 40, regraDaHora: 'reduzida52m30s', inicio: '21:00', fim: '05:00', clausula: '' },
  },
]
/**
 * Rules are passed by name, so the same instruments can be read with and without one of them.
 */
const fontes = (instrumentos: Instrumento[], ...regras: string[]) => ({
  config: { ...PARAMETROS_DO_DP_PADRAO, ...ligadas(...regras) },
  regua: { sindicatos: SINDICATOS, instrumentos },
  convencoes,
  competencia: '2026-05',
  empresas: [],
})
const emVigor = (...argumentos: Parameters<typeof fontes>) =>
  clausulasDaPessoaNaData({ ...fontes(...argumentos), pessoa, posto: null, data: '2026-05-01' })!
const cct = (clausulas: Clausulas) => convencao('cct', { versoes: versoes(clausulas) })
/**
 * The default id is the same in every instrument on purpose: merged lists then hold clashing ids,
 * and the second one has to come out renamed, as g-cct or g-y.
 */
const garantia = (tipo: TipoDeGarantia, id = 'g') => ({ id, tipo })

test('o acordo vale no que trata, também pela tabela dele, e a convenção cobre o resto', () => {
  const instrumentos = [
    acordo('x', {
      beneficioPoliticaId: 'px',
      bibliotecaConvencaoId: 'tabela',
      estabilidades: [garantia('pos-ferias')],
    }),
    cct({
      beneficioPoliticaId: 'pc',
      reajuste: { percentual: 4 },
      adicionais: { noturnoPercentual: 25, horaExtraComumPct: 60 },
      estabilidades: [garantia('pos-ferias', 'f'), garantia('outra')],
    }),
  ]
  // The convention's 25% night rate is absent because x names a table that already covers night
  // work, while the 60% overtime survives since that table has no such field. Both have
  // pos-ferias, so only x's stays; outra is added under a new id.
  const { clausulas, soma } = emVigor(instrumentos, 'soma')
  expect(clausulas).toEqual({
    beneficioPoliticaId: 'px',
    bibliotecaConvencaoId: 'tabela',
    reajuste: { percentual: 4 },
    adicionais: { horaExtraComumPct: 60 },
    estabilidades: [
      { ...garantia('pos-ferias'), deInstrumento: 'x' },
      { ...garantia('outra', 'g-cct'), deInstrumento: 'cct' },
    ],
  })
  expect(soma?.porque[0]).toBe('Reajuste salarial: vem de cct — x não trata')
  // Without soma the agreement's clauses come back exactly as registered, with no deInstrumento
  // and nothing from the convention.
  expect(emVigor(instrumentos).clausulas).toEqual(instrumentos[0]!.versoes![0]!.clausulas)
})

test('o tema de dois acordos não é de nenhum, e as garantias avulsas somam', () => {
  // Both agreements give the same 9%, and it still counts as a conflict: what matters is that two
  // of them deal with the theme, not that their values differ.
  const dosDois = { reajuste: { percentual: 9 }, estabilidades: [garantia('outra')] }
  const instrumentos = [
    acordo('x', dosDois),
    acordo('y', { ...dosDois, adicionais: { horaNoturnaReduzida: false } }),
    cct({ reajuste: { percentual: 4 } }),
  ]
  // The disputed raise falls back to the convention's 4%. The clause that only y has is kept, and
  // the two outra guarantees are both kept because that type accumulates.
  const { clausulas, soma } = emVigor(instrumentos, 'soma', 'variosAcordos')
  expect(clausulas).toMatchObject({
    reajuste: { percentual: 4 },
    adicionais: { horaNoturnaReduzida: false },
    estabilidades: [{ id: 'g' }, { id: 'g-y' }],
  })
  // An exact match: the themes without dispute must add no line of their own.
  expect(soma?.porque).toEqual([
    'Reajuste salarial: vem de cct — x e y tratam do mesmo tema e a régua não escolhe entre eles',
  ])
  // variosAcordos has no effect unless soma is on too, so the list of agreements stays null.
  expect(emVigor(instrumentos, 'variosAcordos').acordos).toBeNull()
})

const PELA_TABELA = { bibliotecaConvencaoId: 'tabela' }
const de = (adicionais: AdicionaisDaVersao, resto?: Clausulas) => ({ adicionais, ...resto })

// Each row gives the instruments, the shift type and the expected night and overtime parts. Values
// below the floor are raised: 15% becomes 20, 30% becomes 50 and a divisor of 22 becomes 220. The
// table's 21:00 start is 21 × 60 = 1260 minutes, and its 192 divisor applies to 12x36 alone. In
// the last row 30% and 35% cancel out, and x's table must not bring its 40% back, so the result is
// 20%.
test.each<[string, Instrumento[], string, object, object]>([
  [
    'abaixo da lei',
    [cct(de({ noturnoPercentual: 15, horaExtraComumPct: 30, divisor12x36: 22 }))],
    '12x36',
    { percentual: 20, divisorHoras: 220 },
    { percentualComum: 50 },
  ],
  [
    'pela tabela',
    [cct(PELA_TABELA)],
    '12x36',
    { percentual: 40, inicioMin: 1260, divisorHoras: 192 },
    { divisorHoras: 192 },
  ],
  ['o divisor é só do 12x36', [cct(PELA_TABELA)], '5x2', { divisorHoras: 220 }, { divisorHoras: 220 }],
  [
    'a cláusula vence a tabela',
    [cct(de({ horaNoturnaReduzida: false, feriado12x36: 'como-feriado' }, PELA_TABELA))],
    '12x36',
    { horaReduzida: false },
    { regra12x36: false },
  ],
  ['o domingo acompanha a comum', [cct(de({ horaExtraComumPct: 120 }))], '5x2', {}, { percentualDomingoFeriado: 120 }],
  [
    'acordos em conflito não se desempatam pela tabela de um',
    [acordo('x', de({ noturnoPercentual: 30 }, PELA_TABELA)), acordo('y', de({ noturnoPercentual: 35 }))],
    '5x2',
    { percentual: 20 },
    {},
  ],
])('adicionais: %s', (_, instrumentos, jornada, noturno, extra) => {
  const mes = { ...fontes(instrumentos, 'soma', 'variosAcordos'), postosById: new Map(), base: baseDosAdicionais({}) }
  // The match is partial, so an empty object in a row means that part is not under test.
  expect(adicionaisPelaRegua(mes)!(pessoa, null, jornada)).toMatchObject({ noturno, extra })
})

test('com a chave desligada, a comparação diz o que ela e a soma mudariam', () => {
  const instrumentos = [acordo('x', de({ noturnoPercentual: 15 })), cct(de({ horaExtraComumPct: 60 }))]
  // The key changes nothing because x's 15% is lifted to the 20% already paid; only the warning is
  // new. Adding soma brings the convention's 60% overtime. The other rules are null as they do not
  // reach this person: no category by company, a single agreement and no scope limit.
  expect(
    compararDinheiro({ ...fontes(instrumentos), config: PARAMETROS_DO_DP_PADRAO })(pessoa, null, '5x2', null),
  ).toMatchObject({
    chave: { muda: false, depois: { adicionais: { avisos: [expect.stringContaining('a folha vai usar 20%')] } } },
    soma: {
      mudaAdicionais: true,
      mudaGarantias: false,
      depois: { adicionais: { porque: ['hora extra comum: 60% (cct)'] } },
    },
    porEmpresa: null,
    variosAcordos: null,
    abrangencia: null,
  })
})

const fora = (...fins: string[]) => fins.map(fim => ({ inicio: '2026-01-01', fim }))

// An undefined date means no guarantee; null means one is listed without an end date. With dias at
// 0, pos-afastamento runs 60 days from the last absence: 20 January gives 21 March, so leaving on
// the 22nd is free of it. An absence of 15 days counts and one of 14 does not, nor does one ending
// on the termination day. Holidays give 30 days: 1 March leads to 31 March. Five years of service
// are complete on the anniversary itself, and a missing admission date is listed rather than
// dropped.
test.each<[TipoDeGarantia, Partial<SaidaAConferir>, string | null | undefined]>([
  ['pos-afastamento', { afastamentos: fora('2026-01-15', '2026-01-20') }, '2026-03-21'],
  ['pos-afastamento', { afastamentos: fora('2026-01-20'), desligamento: '2026-03-22' }, undefined],
  ['pos-afastamento', { afastamentos: fora('2026-01-15'), desligamento: '2026-02-01' }, '2026-03-16'],
  ['pos-afastamento', { afastamentos: fora('2026-01-14', '2026-02-01'), desligamento: '2026-02-01' }, undefined],
  ['pos-afastamento', { afastamentos: fora('2026-01-20'), motivo: 'justa-causa' }, undefined],
  ['pos-ferias', { ferias: fora('2026-02-20', '2026-03-01', '2026-03-21') }, '2026-03-31'],
  ['pre-aposentadoria', { admissao: '2021-03-22' }, undefined],
  ['pre-aposentadoria', { admissao: '2021-03-21' }, null],
  ['pre-aposentadoria', {}, null],
  ['outra', {}, null],
])('garantia %s com %j', (tipo, saida, ate) => {
  const { confirmadas, aConferir } = garantiasNaSaida({
    regras: [{ ...garantia(tipo), dias: 0, anosDeEmpresaMinimo: 5 }],
    instrumentoNome: 'cct',
    motivo: 'sem-justa-causa',
    desligamento: '2026-03-21',
    ...saida,
  })
  // The two lists are joined, so a row fixes the end date but not whether the guarantee is
  // confirmed or left to be checked.
  expect([...confirmadas, ...aConferir].map(({ ateISO }) => ateISO)).toEqual(ate === undefined ? [] : [ate])
})
