/*
 * Checks how a job's union category is decided, explained and saved, and how the catalogue of
 * usual allowances is searched. The first tests call pure functions on a small fixed `config`. The
 * last runs `gravarFuncao` against an in-memory save and then reads the settings back as of two
 * different days.
 */
import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { expect, test, vi } from 'vitest'
import type { AjustesDasCategorias } from '@/cadastro/cargos/categoriasDosCargos'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import type { Cargo } from '@/cadastro/tipos'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import { adicionaisDoCargo } from './catalogoDeAdicionais'
import { definirCategoriaPorEmpresa, empresasComOutraCategoria } from './categoriaPorEmpresa'
import { divergenciasDeCategoria, explicarCategoriaDoCargo } from './explicarCategoria'
import { gravarFuncao } from './gravarFuncao'

// Replaces the prompt with an automatic mock, so each case supplies the starting day without
// opening a window.
vi.mock('@/data/ui/janelas/pedirDesdeQuando')

const PORTEIRO = {
  nome: 'Porteiro',
  categoriaSindical: 'Asseio e conservação',
  categoriaPorEmpresa: { e1: 'Condomínios' },
}
/**
 * Porteiro is contradictory on purpose: the function says cleaning while the answer says security.
 * Vigia has only an answer.
 */
const config = {
  cargos: [PORTEIRO, { nome: 'Vigia' }],
  categoriaDosCargos: { porteiro: 'vigilancia', vigia: 'asseio' },
}

// The rows follow the order of precedence: the company's own category, the function's, the answer,
// a guess from the name, and nothing. `Condomínios` is free text outside the known categories, so
// its key is null.
test.each([
  ['porteiro', 'e1', 'empresa', 'Condomínios', null],
  ['porteiro', 'e2', 'funcao', 'Asseio e conservação', 'asseio'],
  ['Vigia', 'e1', 'resposta', 'Asseio e conservação', 'asseio'],
  ['Vigilante', 'e1', 'palpite', 'Vigilância patrimonial', 'vigilancia'],
  ['Gerente', 'e1', 'nenhuma', null, null],
])('a categoria de %s na empresa %s vem de: %s', (cargo, empresaId, origem, nome, chave) =>
  expect(explicarCategoriaDoCargo(config, cargo, empresaId)).toMatchObject({ origem, nome, chave }),
)

// The capitalised name is reported under its registered spelling. Vigilante is not reported, as
// its category is only a guess and there is nothing for it to contradict.
test('a função que diz uma categoria e recebe o vale de outra aparece uma vez', () =>
  expect(divergenciasDeCategoria(config, ['PORTEIRO', 'Vigilante'])).toEqual([
    { cargo: 'Porteiro', funcao: 'Asseio e conservação', resposta: 'Vigilância patrimonial' },
  ]))

const definir = (cargo: string, ...linhas: [string, string][]) =>
  definirCategoriaPorEmpresa(
    config,
    cargo,
    linhas.map(([empresaId, categoria]) => ({ empresaId, categoria })),
  )

test('a linha por empresa só se guarda quando diz outra categoria', () => {
  // Three outcomes in one call: e2 is stored with its spaces tidied; e1 matches the function's
  // category apart from case and accents, so its old entry is removed and it is listed as equal;
  // e3 is blank and simply ignored.
  expect(definir('Porteiro', ['e2', ' Shopping  centers '], ['e1', 'asseio e conservacao'], ['e3', ' '])).toEqual({
    patch: { cargos: [{ ...PORTEIRO, categoriaPorEmpresa: { e2: 'Shopping centers' } }, { nome: 'Vigia' }] },
    mudancas: [
      { empresaId: 'e1', de: 'Condomínios', para: null },
      { empresaId: 'e2', de: null, para: 'Shopping centers' },
    ],
    iguaisAFuncao: ['e1'],
  })
  // Repeating what is stored gives an empty patch, so there is nothing to write.
  expect(definir('Porteiro', ['e1', 'Condomínios'])).toEqual({ patch: {}, mudancas: [], iguaisAFuncao: [] })
  expect(definir('Gerente')).toEqual({ erro: expect.stringContaining('não está cadastrado') })
  expect(definir('Porteiro', ['', 'A'])).toEqual({ erro: expect.stringContaining('Escolha a empresa') })
  expect(definir('Porteiro', ['e1', 'A'], ['e1', 'B'])).toEqual({ erro: expect.stringContaining('duas linhas') })
  expect([PORTEIRO, undefined].map(empresasComOutraCategoria)).toEqual([1, 0])
})

// Vigilante Noturno is found because it contains `vigilante`. Vigia is not: neither name contains
// the other, despite the common beginning.
test('o catálogo acha o cargo que contém um nome dele', () =>
  expect(['Vigilante Noturno', ' ', 'Porteiro', 'Vigia'].map(cargo => adicionaisDoCargo(cargo)?.cargos[0])).toEqual([
    'vigilante',
    undefined,
    undefined,
    undefined,
  ]))

const QUEM = { por: 'u', porNome: 'Rosa', em: '2026-12-05T12:00:00Z' }
const ASSEIO = 'Asseio e conservação'
const VIGILANCIA = 'Vigilância patrimonial'
type Funcao = Partial<Parameters<typeof gravarFuncao>[2]>

// The last column gives the category on 30 November and on 31 December 2026, either side of the
// chosen day. With `SEMPRE` the change is a correction, so the earlier date shows the new category
// as well.
test.each<[string, Cargo[], Funcao, ValeDesde, string[]]>([
  ['só as fichas dizem', [], { categoria: VIGILANCIA }, '2026-12-01', [ASSEIO, VIGILANCIA]],
  ['só as fichas dizem, por engano', [], { categoria: VIGILANCIA }, SEMPRE, [VIGILANCIA, VIGILANCIA]],
  ['não dizia a sua', [{ nome: 'Porteiro' }], { categoria: VIGILANCIA }, '2026-12-01', [ASSEIO, VIGILANCIA]],
  [
    'ganha outra numa empresa',
    [{ nome: 'Porteiro', categoriaSindical: ASSEIO }],
    { porEmpresa: [{ empresaId: 'e1', categoria: 'Condomínios' }] },
    '2026-12-01',
    [ASSEIO, 'Condomínios'],
  ],
])('a categoria do cargo que %s só muda desde o dia que se diz', async (_, cargos, funcao, desde, esperado) => {
  vi.mocked(pedirDesdeQuando).mockResolvedValue(desde)
  let guardada: AjustesDasCategorias = { cargos, categoriaDosCargos: { porteiro: 'asseio' } }
  // Applies the patch to the local copy, so that the assertions below read what was really saved.
  const salvar = async (patch: object) => {
    guardada = { ...guardada, ...patch }
  }
  const tela = { config: guardada, salvar } as unknown as Parameters<typeof gravarFuncao>[0]
  // The defaults come first, so each row of the table states only the field it changes.
  await gravarFuncao(tela, 'Porteiro', { diferenciada: false, porEmpresa: [], ...funcao }, [], QUEM)
  // The prompt has to tell the user which category was valid until now.
  expect(vi.mocked(pedirDesdeQuando).mock.lastCall?.[0].valia).toContain(`${ASSEIO} (Porteiro)`)
  const no = (dia: string) => explicarCategoriaDoCargo(cargosNaData(guardada, dia), 'Porteiro', 'e1').nome
  expect(['2026-11-30', '2026-12-31'].map(no)).toEqual(esperado)
})
