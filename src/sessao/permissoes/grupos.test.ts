/*
 * Checks how a person's own permissions and those of a group become one set, first in the model
 * where the person's lists replace the group's, then in the one where both add up. Other cases
 * cover several groups merged into one, the readable list of what a change of model would open,
 * and the extra roles suggested or offered. Arrays are compared position by position, so the order
 * of the joined lists is part of what is checked.
 */
import { describe, expect, test } from 'vitest'
import type { Permissoes } from '../tipos'
import { podeFazer } from './decidir'
import { combinarGrupos, oQueOGrupoAcrescenta, permissoesEfetivas, somarPermissoes } from './grupos'
import { idsDosGrupos } from './perfil'
import { telasDoSistema } from './registro'
import { papeisExtrasOferecidos, sugerirPapeisExtras, telasSemDados } from './sugestoes'

test('modelo simples: a lista da pessoa vale no lugar da do grupo', () => {
  const efetivas = permissoesEfetivas(
    { modulos: ['postos'], acoes: { almoxReceber: false }, empresasPermitidas: [] },
    {
      modulos: ['rondas'],
      acoes: { inserir: true, almoxReceber: true, almoxAjustar: true },
      empresasPermitidas: ['A'],
    },
  )
  // The person's modulos has entries and wins, while the empty empresasPermitidas falls back to
  // the group's ['A']. Special actions are settled key by key: the own false on almoxReceber beats
  // the group's true, and almoxAjustar, which the person does not mention, comes from the group.
  expect(efetivas).toEqual({
    modulos: ['postos'],
    empresasPermitidas: ['A'],
    casasPermitidas: [],
    papeisExtras: [],
    postosPermitidos: [],
    acoes: { inserir: true, almoxReceber: false, almoxAjustar: true },
    recebeAlertasEventos: false,
    campoNoComputador: false,
  })
  expect(permissoesEfetivas(null, undefined)).toBeUndefined()
})

describe('modelo em que o grupo soma', () => {
  test('telas, empresas e áreas se juntam', () => {
    const soma = somarPermissoes(
      { modulos: ['postos', 'rondas'], empresasPermitidas: ['C'], papeisExtras: ['RH'] },
      { modulos: ['rondas'], empresasPermitidas: ['A', 'B'], papeisExtras: ['Financeiro'] },
      'Operacional',
      true,
    )
    // Group entries go in first and repeats drop out, so rondas appears once, ahead of postos.
    expect(soma).toMatchObject({
      modulos: ['rondas', 'postos'],
      empresasPermitidas: ['A', 'B', 'C'],
      papeisExtras: ['Financeiro', 'RH'],
    })
  })

  test('grupo sem telas dá as do papel, e a pessoa acrescenta a sua', () => {
    const soma = somarPermissoes({ modulos: ['despesas'] }, {}, 'Operacional', true)
    expect(soma?.modulos).toContain('postos')
    // The role's screens are laid down first and the person's after them, so despesas closes the
    // list.
    expect(soma?.modulos?.at(-1)).toBe('despesas')
  })

  test('grupo sem ação geral não deixa as da pessoa fecharem o resto', () => {
    const soma = somarPermissoes({ acoes: { inserir: true } }, { acoes: { almoxAjustar: true } }, 'RH', true)
    // The person's inserir is left out on purpose: one general action on record would close the
    // unlisted ones, and excluir has to stay open.
    expect(soma?.acoes).toEqual({ almoxAjustar: true })
    expect(podeFazer('RH', 'excluir', soma)).toBe(true)
  })

  test('a aprovação de benefício soma dos dois lados', () => {
    const nega = { acoes: { beneficiosAprovarPedido: false } }
    const da = { acoes: { beneficiosAprovarPedido: true } }
    // The same pair gives opposite answers: when the sides add up one true is enough, but when the
    // person's value replaces the group's, the own false stands.
    expect(somarPermissoes(nega, da, 'RH', true)?.acoes).toEqual({ beneficiosAprovarPedido: true })
    expect(permissoesEfetivas(nega, da)?.acoes).toEqual({ beneficiosAprovarPedido: false })
  })
})

test('grupos juntos: basta um sem restrição para não haver restrição', () => {
  const casa = { empresasPermitidas: ['A'], casasPermitidas: ['1'], acoes: { inserir: true }, campoNoComputador: true }
  // Companies are limited on both sides and join as A and B, while one empty casasPermitidas lifts
  // the house limit altogether. Actions come from the main group alone, so editar does not show
  // up.
  expect(combinarGrupos(casa, [{ empresasPermitidas: ['B'], casasPermitidas: [], acoes: { editar: true } }])).toEqual({
    acoes: { inserir: true },
    papeisExtras: [],
    modulos: [],
    casasPermitidas: [],
    empresasPermitidas: ['A', 'B'],
    clientesPermitidos: [],
    postosPermitidos: [],
    recebeAlertasEventos: false,
  })
  // A missing main group counts as one without limits, so the other group's ['A'] restricts
  // nothing.
  expect(combinarGrupos(undefined, [casa])?.empresasPermitidas).toEqual([])
  expect(combinarGrupos(casa, [])).toBe(casa)
})

test('o que a mudança de modelo acrescenta, na ordem em que se lê', () => {
  const pessoa: Permissoes = {
    modulos: ['postos'],
    acoes: { editar: true },
    empresasPermitidas: ['A'],
    papeisExtras: ['Suprimentos'],
  }
  const grupo: Permissoes = { modulos: ['rondas'], acoes: { inserir: true }, papeisExtras: ['Assinaturas'] }
  // The person goes from ['A'] to an empty company list, because the group names none, and empty
  // means no limit: hence the line about more companies. Suprimentos was already held and is not
  // announced.
  expect(oQueOGrupoAcrescenta(pessoa, grupo, 'Operacional', true)).toEqual([
    'a tela Rondas',
    'a ação "Inserir dados"',
    'a área extra Assinaturas (enviar documentos)',
    'mais empresas do grupo',
  ])
  expect(oQueOGrupoAcrescenta(pessoa, grupo, null, true)).toEqual([])
})

test('comparar o acesso de uma pessoa custa menos que copiar a lista de telas: serve para milhares de uma vez', () => {
  const grupo: Permissoes = { modulos: ['postos', 'rondas', 'visitas'], acoes: { inserir: true } }
  const comparar = () => oQueOGrupoAcrescenta({ modulos: ['postos'] }, grupo, 'Operacional', true)
  const copiar = () => structuredClone(telasDoSistema)
  // Each sample times five calls in a row, so that one reading is not lost in the resolution of
  // the clock.
  const duracao = (fazer: () => unknown) => {
    const inicio = performance.now()
    for (let i = 0; i < 5; i++) fazer()
    return performance.now() - inicio
  }
  // Medidos lado a lado, e fica a melhor de muitas vezes curtas: numa máquina ocupada, poucas correm sem que outro as interrompa.
  const vezes = Array.from({ length: 100 }, () => [duracao(comparar), duracao(copiar)] as const)
  const melhor = (qual: 0 | 1) => Math.min(...vezes.map(vez => vez[qual]))
  expect(melhor(0)).toBeLessThan(melhor(1))
})

// Empty ids are dropped and gruposIds takes precedence; the single grupoId counts only when that
// list is empty or absent.
test.each([
  [{ gruposIds: ['b', '', 'a'], grupoId: 'velho' }, ['b', 'a']],
  [{ gruposIds: [], grupoId: 'velho' }, ['velho']],
  [{ grupoId: null }, []],
  [null, []],
])('grupos de %o', (perfil, ids) => expect(idsDosGrupos(perfil)).toEqual(ids))

describe('papéis extras', () => {
  test('sugere o mais estreito que entrega os dados', () => {
    expect(telasSemDados('Operacional', ['postos', 'funcionarios'])).toEqual([
      { key: 'funcionarios', rotulo: 'Colaboradores', papeis: ['Admin', 'RH', 'Financeiro'] },
    ])
    expect(sugerirPapeisExtras('Operacional', ['compras'])).toEqual(['Suprimentos'])
    expect(sugerirPapeisExtras('Operacional', ['compras', 'despesas'])[0]).toBe('Financeiro')
  })

  test('oferece o que vale para o papel, e o que a pessoa já tem', () => {
    const chaves = (...args: Parameters<typeof papeisExtrasOferecidos>) =>
      papeisExtrasOferecidos(...args).map(p => p.key)
    expect(chaves('RH')).toEqual(['Financeiro', 'Suprimentos', 'Operacional', 'Assinaturas'])
    expect(chaves('Colaborador')).toEqual(['Suprimentos', 'Assinaturas'])
    // A client gains nothing from extra roles, yet one already on the profile is still offered, so
    // it remains visible on the list.
    expect(chaves('Cliente', ['RH'])).toEqual(['RH'])
  })
})
