// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Ativo } from '../tipos'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { useMarcaDaEmpresa } from './useMarcaDaEmpresa'
import { quemTemOBem, useMarcaDeQuemTem } from './useMarcaDeQuemTem'
import { useMarcaDoPosto } from './useMarcaDoPosto'

const CLARA = { id: 'clara', nome: 'Maré Clara Limpeza', cnpj: '11222333000181' }
const ATALAIA = { id: 'atalaia', nome: 'Atalaia Vigilância', cnpj: '11444777000161' }
/**
 * The last day is inclusive: the contract "guardas" is CLARA's through 31 October and ATALAIA's
 * from 1 November.
 */
const ATE_OUTUBRO = { campo: 'empresaId', ate: '2026-10-31', valor: 'clara' }
/**
 * The client "saude" has contracts with both companies, so knowing only the client cannot settle
 * which one served a post; "avulso" has no contract for that reason.
 */
const LIDAS: Record<string, object[]> = {
  empresas: [CLARA, ATALAIA],
  postos: [
    { id: 'hospital', clienteId: 'saude', contratoId: 'guardas' },
    { id: 'clinica', clienteId: 'saude', contratoId: 'limpeza' },
    { id: 'avulso', clienteId: 'saude' },
  ],
  contratos: [
    { id: 'guardas', clienteId: 'saude', empresaId: 'atalaia', anteriores: [ATE_OUTUBRO] },
    { id: 'limpeza', clienteId: 'saude', empresaId: 'clara' },
  ],
}
/**
 * Vitest lifts vi.mock above the imports, so the state its factories read must be hoisted as well.
 * Tests change this same object with Object.assign; replacing it would leave the mocks reading the
 * old one.
 */
const tela = vi.hoisted(() => ({
  lidas: {} as Record<string, object[]>,
  fichas: {} as Record<string, object>,
  empresasPermitidas: [] as string[],
}))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Filters are ignored and the whole list comes back. A collection missing from lidas stands for
  // one the user may not read: empty data plus semAcesso, with erro still null.
  useCollection: (colecao: string) => ({
    data: tela.lidas[colecao] ?? [],
    carregando: false,
    erro: null,
    ...(!tela.lidas[colecao] && { semAcesso: 'Peça a um Admin.' }),
  }),
  // Only the employee record can fail here: an id absent from fichas gives null data and
  // permission-denied. Any other collection answers with the group's name.
  useDoc: (colecao: string, id: string) => ({
    data: colecao === 'funcionarios_quadro' ? (tela.fichas[id] ?? null) : { nomeExibicao: 'Grupo Maré' },
    carregando: false,
    erro: (tela.fichas[id] ?? colecao !== 'funcionarios_quadro') ? null : { code: 'permission-denied' },
  }),
}))
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ ator: { role: 'Operacional', permissoes: { empresasPermitidas: tela.empresasPermitidas } } }),
}))
afterEach(cleanup)

/**
 * Expected pairs of empresa and sublinha; the group has no CNPJ line, hence null.
 */
const GRUPO = ['Grupo Maré', null]
const DE_CLARA = ['Maré Clara Limpeza', 'CNPJ 11.222.333/0001-81']
const DE_ATALAIA = ['Atalaia Vigilância', 'CNPJ 11.444.777/0001-61']

// Two rows list a single company and differ in the result: with empresasPermitidas set to "clara"
// the user sees just part of the house, so the paper carries the group's name; with no
// restriction, that one company is the whole house and signs.
test.each([
  ['o do contrato da outra', { postoId: 'hospital' }, LIDAS, [], DE_ATALAIA],
  ['o de antes de o contrato passar à outra', { postoId: 'hospital', data: '2026-10-31' }, LIDAS, [], DE_CLARA],
  ['o de um posto sem contrato, num cliente das duas', { postoId: 'avulso' }, LIDAS, [], GRUPO],
  ['o de um posto apagado, num cliente das duas', { postoId: 'foi', clienteId: 'saude' }, LIDAS, [], GRUPO],
  ['o de quem não lê empresas nem contratos', { postoId: 'hospital' }, { postos: LIDAS.postos! }, [], GRUPO],
  [
    'o da outra, para quem só alcança uma',
    { postoId: 'hospital' },
    { ...LIDAS, empresas: [CLARA], contratos: [LIDAS.contratos![1]!] },
    ['clara'],
    GRUPO,
  ],
  [
    'o de uma casa com uma empresa só',
    { postoId: 'avulso' },
    { empresas: [CLARA], postos: LIDAS.postos! },
    [],
    DE_CLARA,
  ],
])('o papel de um posto sai em nome de quem o servia: %s', (_, papel, lidas, empresasPermitidas, marca) => {
  Object.assign(tela, { lidas, empresasPermitidas })
  const { marcaDoPosto, leitura } = renderHook(useMarcaDoPosto).result.current
  // The default date is the day after ATE_OUTUBRO ends. A row's own data comes later in the spread
  // and overrides it, which is how the 2026-10-31 case reaches the earlier company.
  const { empresa, sublinha } = marcaDoPosto({ data: '2026-11-01', ...papel })
  expect([empresa, sublinha]).toEqual(marca)
  // Collections without access must not surface as an error: the paper still comes out, under the
  // group's name.
  expect(leitura).toEqual({ carregando: false, erro: null })
})

test('quem não tem empregador assina com o grupo, e não com a primeira empresa da lista', () => {
  Object.assign(tela, { lidas: LIDAS, empresasPermitidas: [] })
  const marcaDe = renderHook(useMarcaDaEmpresa).result.current
  expect(['atalaia', 'apagada', null].map(id => marcaDe(id).empresa)).toEqual([ATALAIA.nome, GRUPO[0], GRUPO[0]])
})

const ATE_31 = { transferenciaId: 't', empresaId: 'atalaia', ate: '2026-10', ultimoDia: '2026-10-31' }
/**
 * Passes the asset through quemTemOBem, so these rows test that conversion together with the hook.
 */
const naPosse = (posseTipo: string, posseId: string, mais = {}) =>
  quemTemOBem({ id: 'b', posseTipo, posseId, ...mais } as Ativo)

// For a person, the employee record beats the empresaId stored in the destination, which serves
// only when the record cannot be read, as with "foi". An asset under repair follows its base post,
// one held by a guard follows his employer, and one in the stockroom ignores the base post.
test.each([
  ['o uniforme de quem só muda de empresa daqui a dias', { tipo: 'pessoa', funcionarioId: 'ana' }, DE_ATALAIA],
  [
    'o de quem tinha a empresa errada na ficha',
    { tipo: 'pessoa', funcionarioId: 'rui', empresaId: 'clara' },
    DE_ATALAIA,
  ],
  ['o de quem já não se pode ler', { tipo: 'pessoa', funcionarioId: 'foi', empresaId: 'atalaia' }, DE_ATALAIA],
  ['a entrada no estoque', null, DE_CLARA],
  ['a arma no posto dos guardas', naPosse('posto', 'hospital'), DE_ATALAIA],
  ['a arma deles no conserto', naPosse('terceiro', 'oficina', { postoBaseId: 'hospital' }), DE_ATALAIA],
  ['a arma com um guarda', naPosse('pessoa', 'rui', { postoBaseId: 'clinica' }), DE_ATALAIA],
  ['a arma no almoxarifado', naPosse('almoxarifado', 'sul', { postoBaseId: 'hospital' }), DE_CLARA],
])('o papel diz a empresa de quem o tem nesse dia: %s', (_, quem, marca) => {
  const fichas = { ana: { empresaId: 'clara', empresasAnteriores: [ATE_31] }, rui: { empresaId: 'atalaia' } }
  // On 25 October the earlier company would still hold the "guardas" contract, and the hospital
  // rows would give CLARA. Emptying anteriores in copies leaves LIDAS intact and makes ATALAIA the
  // answer.
  const contratos = LIDAS.contratos!.map(contrato => ({ ...contrato, anteriores: [] }))
  Object.assign(tela, { lidas: { ...LIDAS, contratos }, fichas, empresasPermitidas: [] })
  // The date falls before ana's ultimoDia of 31 October, so her previous company applies although
  // her record already says "clara".
  const { marca: lida, leitura } = renderHook(() => useMarcaDeQuemTem(quem as DestinoDoAlmoxarifado, '2026-10-25'))
    .result.current
  expect([lida.empresa, lida.sublinha]).toEqual(marca)
  expect(leitura).toEqual({ carregando: false, erro: null })
})
