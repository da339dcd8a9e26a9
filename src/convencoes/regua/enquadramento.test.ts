/*
 * Checks which instrument each person falls under, and why, along with the union CNPJ that results
 * with and without the key. The linhas helper runs enquadramentoPorPessoa on one guard at one
 * workplace in Niterói on 2026-05-10, and each case replaces only what it needs. The main table
 * covers the choice itself; the later tests cover CNPJs, the preview of the optional rules and the
 * editing of dated exceptions.
 */
import { expect, test } from 'vitest'
import type { ExcecaoDaRegua, Funcionario } from '@/cadastro/tipos'
import type { Instrumento } from '../instrumentos'
import { enquadramentoPorPessoa, type QuadroAEnquadrar } from './enquadramentoPorPessoa'
import { mudancaDatadaDoInstrumento } from './excecoes'
import { acordo, convencao, SINDICATOS, versoes } from './paraTestes'

const ANA: Funcionario = { id: 'ana', nome: 'Ana', cargo: 'Vigilante', empresaId: 'e1' }
const POSTO = { id: 'p1', nome: 'Cais', uf: 'RJ', municipio: 'Niterói' }
/**
 * The company's default union, expected wherever nothing more specific applies; seeing it in a
 * result means the fallback was used.
 */
const PADRAO = '99888777000166'

const linhas = (instrumentos: Instrumento[], resto: Partial<QuadroAEnquadrar> = {}) =>
  enquadramentoPorPessoa({
    instrumentos,
    sindicatos: SINDICATOS,
    data: '2026-05-10',
    funcoes: [],
    enquadramentoDeHoje: null,
    pessoas: [ANA],
    // Everyone shares the same workplace unless a case says otherwise, which is what lets the
    // colleagues test catch results leaking between them.
    postoDaPessoa: () => POSTO,
    empresas: [{ id: 'e1', esocial: { cnpjSindicatoPadrao: PADRAO } }],
    ...resto,
  })

/**
 * A null instrument has two meanings: alone, the person has no instrument from that date; with
 * voltaARegua, the exception ends and the normal rules decide again.
 */
const excecao = (desde: string, instrumentoId: string | null, voltaARegua?: true): ExcecaoDaRegua => ({
  desde,
  instrumentoId,
  motivo: 'parecer do jurídico',
  por: 'DP',
  em: '',
  ...(voltaARegua && { voltaARegua }),
})
const ana = (ficha: Partial<Funcionario>) => ({ pessoas: [{ ...ANA, ...ficha }] })
const comExcecoes = (...enquadramentoSindical: ExcecaoDaRegua[]) => ana({ enquadramentoSindical })

const A = convencao('a')
const B = convencao('b')
/**
 * Deleted today, but its history says it was not until 31 May. It therefore still exists on the
 * default date of 10 May and is gone on 1 June.
 */
const APAGADA_EM_JUNHO: Instrumento = {
  ...B,
  apagada: true,
  anteriores: [{ campo: 'apagada', ate: '2026-05-31', valor: null }],
}
/**
 * The cidade union makes this one municipal, for Niterói, whereas A covers the whole state.
 */
const DA_CIDADE = convencao('c', { sindicatoLaboralId: 'cidade' })
/**
 * Ends the day before the default date, the tightest expired case.
 */
const VENCIDA = versoes({}, { vigenteAte: '2026-05-09' })
/**
 * Leaves Ana out twice, by role and by workplace, so the reason text has to mention both.
 */
const SO_PORTEIROS = acordo('x', {}, { abrangencia: { funcoes: ['Porteiro'], postoIds: ['p2'] } })
/**
 * The role name is in capitals while Ana's is not, so the lookup must ignore case.
 */
const DIFERENCIADA = {
  funcoes: [{ nome: 'VIGILANTE', categoriaSindical: 'Motoristas', categoriaDiferenciada: true as const }],
}
const NO_RIO = { postoDaPessoa: () => ({ ...POSTO, municipio: 'Rio' }) }

// Each row gives the instruments, the overrides, the expected motivo and instrument id, and a
// piece of the reasons. Places come first: a municipal convention beats the state one even when
// expired, but not when it belongs to another company. An agreement beats the convention, the
// lowest id wins, and its scope is ignored until valeAbrangencia is on. Exceptions come last: the
// latest one already begun applies, so one dated 1 June is not felt on 10 May, while one dated 10
// May itself is. If its target is gone on the date, the normal rules decide.
test.each<[string, Instrumento[], Partial<QuadroAEnquadrar>, string, string | undefined, string]>([
  ['a única do estado', [A], {}, 'ok', 'a', 'vigente de 01/01/2026 a 31/12/2026'],
  ['duas no mesmo lugar', [B, A], {}, 'ambigua', undefined, '(a e b) — a escolha é jurídica'],
  ['a que o posto escolheu', [A, { ...B, postosQueEscolheram: ['p1'] }], {}, 'ok', 'b', 'o posto escolheu b'],
  ['a municipal vence a estadual', [A, DA_CIDADE], {}, 'ok', 'c', 'o sindicato "cidade" está sem CNPJ válido'],
  ['mesmo vencida', [A, { ...DA_CIDADE, versoes: VENCIDA }], {}, 'vencida', undefined, 'venceu em 09/05/2026'],
  ['a municipal de outra empresa', [A, { ...DA_CIDADE, anexos: [] }], {}, 'ok', 'a', 'anexada à empresa'],
  ['fora da base', [DA_CIDADE], NO_RIO, 'sem-instrumento', undefined, 'cobre Rio/RJ'],
  ['sem posto', [DA_CIDADE], { postoDaPessoa: () => null }, 'ok', 'c', 'sem a base territorial'],
  ['só rascunho', [{ ...A, versoes: versoes({}, { situacao: 'rascunho' }) }], {}, 'sem-instrumento', undefined, ''],
  ['sem empresa', [A, acordo('x')], ana({ empresaId: '' }), 'sem-instrumento', undefined, 'anexe em Empresas'],
  ['sem categoria', [A], ana({ cargo: 'Astronauta' }), 'sem-categoria', undefined, 'não casa'],
  ['diferenciada', [A], DIFERENCIADA, 'ok', 'a', 'Súmula 374'],
  [
    'diferenciada vencida',
    [A, { ...B, categoria: 'Motoristas', versoes: VENCIDA }],
    DIFERENCIADA,
    'vencida',
    undefined,
    '',
  ],
  ['o primeiro acordo, pelo id', [acordo('y'), acordo('x'), A], {}, 'acordo', 'x', 'fica de fora y'],
  ['fora do acordo, sem a regra', [SO_PORTEIROS, A], {}, 'acordo', 'x', 'prevalece'],
  [
    'fora do acordo, com a regra',
    [SO_PORTEIROS, A],
    { valeAbrangencia: true, nomesDosPostos: new Map([['p2', 'Doca']]) },
    'ok',
    'a',
    'o acordo x vale só para a função Porteiro; a função desta pessoa ("Vigilante") não está nele; e vale só para o posto Doca; o posto desta pessoa ("Cais") não está nele',
  ],
  ['exceção', [A, B], comExcecoes(excecao('2026-03-01', 'b'), excecao('2026-06-01', null, true)), 'excecao', 'b', ''],
  [
    'exceção encerrada',
    [A],
    comExcecoes(excecao('2026-03-01', null), excecao('2026-05-10', null, true)),
    'ok',
    'a',
    '',
  ],
  ['exceção para o que foi apagado', [A], comExcecoes(excecao('2026-03-01', 'z')), 'ok', 'a', 'saiu do cadastro'],
  [
    'exceção para o que só depois se apagou',
    [A, APAGADA_EM_JUNHO],
    comExcecoes(excecao('2026-03-01', 'b')),
    'excecao',
    'b',
    '',
  ],
  [
    'exceção para o que já se apagou',
    [A, APAGADA_EM_JUNHO],
    { ...comExcecoes(excecao('2026-03-01', 'b')), data: '2026-06-01' },
    'ok',
    'a',
    'b foi apagada a partir de 01/06/2026, e a régua volta a decidir',
  ],
])('%s', (_, instrumentos, resto, motivo, instrumento, porque) => {
  const { r } = linhas(instrumentos, resto)[0]!
  // An undefined id asserts that no instrument was chosen, even where candidates exist.
  expect([r.motivo, r.instrumento?.id]).toEqual([motivo, instrumento])
  // An empty expected text matches anything, so those rows do not check the reasons.
  expect(r.porque.join('\n')).toContain(porque)
})

test('o CNPJ de cada um, sem e com a chave: colegas de posto não herdam a exceção nem o sindicato um do outro', () => {
  // The first CNPJ has 13 digits, one short, so today's value falls back to the default. The
  // freelancer and the person dismissed in January produce no line: six people, four results.
  const fichas: Partial<Funcionario>[] = [
    { esocial: { cnpjSindCategProf: '1122233300018' } },
    { esocial: { cnpjSindCategProf: '11222333000181' } },
    { enquadramentoSindical: [excecao('2026-01-01', null)] },
    { cargo: 'Porteiro' },
    { vinculo: 'Freelancer' },
    { status: 'Desligado', desligamentoEm: '2026-01-31' },
  ]
  const feitas = linhas([A], { pessoas: fichas.map(ficha => ({ ...ANA, ...ficha })) })
  // The exception without an instrument also loses the base month. The doorman is outside the
  // ruler, so the key leaves his CNPJ as it is.
  expect(feitas.map(linha => [linha.cnpjHoje, linha.cnpjComChave, linha.muda, linha.semRegua, linha.r.dtBase])).toEqual(
    [
      [PADRAO, '11222333000181', true, false, 3],
      ['11222333000181', '11222333000181', false, false, 3],
      [PADRAO, '37115367003500', true, false, null],
      [PADRAO, PADRAO, false, true, null],
    ],
  )
})

test('acabada a convenção, o eSocial continua a levar o sindicato dela', () => {
  const [linha] = linhas([{ ...A, versoes: VENCIDA }])
  // The instrument is null because nothing is in force, yet the CNPJ still comes from the expired
  // convention and does not return to the company default.
  expect(linha).toMatchObject({ cnpjComChave: '11222333000181', muda: true, semRegua: false, r: { instrumento: null } })
})

test('cada linha diz o que as regras opcionais mudariam', () => {
  const funcoes = [{ nome: 'Vigilante', categoriaPorEmpresa: { e1: 'Motoristas' } }]
  const reajuste = { reajuste: { percentual: 5 } }
  // The optional rules are off here, so r shows the present result, with x chosen by id despite
  // its scope and no agreements added up. The previews differ: the company's category finds no
  // convention, three agreements would merge with y and z in conflict over the raise, and scope
  // would pass the choice from x to y without changing the CNPJ.
  const [linha] = linhas([A, SO_PORTEIROS, acordo('y', reajuste), acordo('z', reajuste)], { funcoes })
  expect(linha).toMatchObject({
    r: { instrumento: { id: 'x' }, convencaoDeBase: { instrumento: A }, acordosSomados: null },
    porEmpresa: { com: { motivo: 'sem-instrumento' }, mudaInstrumento: true, mudaCnpj: true },
    variosAcordos: { acordos: { length: 3 }, conflitos: [{ campo: 'reajuste', ids: ['y', 'z'] }] },
    abrangencia: { com: { instrumento: { id: 'y' } }, mudaInstrumento: true, mudaCnpj: false },
  })
})

test('a exceção nova troca a da mesma data e entra em ordem; sem data ou sem motivo, não entra', () => {
  const atual = [excecao('2026-03-01', 'a'), excecao('2026-06-01', 'b')]
  // Asking to return to the ruler clears the instrument even though one was given. The June entry
  // stays as it was.
  expect(mudancaDatadaDoInstrumento(atual, excecao('2026-03-01', 'a', true))).toEqual({
    lista: [excecao('2026-03-01', null, true), atual[1]],
  })
  // The reason has eleven characters as typed but nine once trimmed, so padding does not help it
  // reach the minimum length.
  for (const torta of [{ desde: '1/3/2026' }, { motivo: ' 123456789 ' }])
    expect(mudancaDatadaDoInstrumento(atual, { ...atual[0]!, ...torta })).toHaveProperty('erro')
})
