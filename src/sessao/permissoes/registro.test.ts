/*
 * Holds the screen registry, the menu, the action catalogue and the data reading rules to one
 * another, since they are separate lists that name the same keys. Most checks gather the offending
 * entries and expect an empty array, so a failure shows the names to correct. The later cases go
 * from whole collections to single rows, and end with the rights over values and the 13º.
 */
import { expect, test } from 'vitest'
import { secoesDoSeletor } from '@/usuarios/modulos/secoes'
import type { PerfilDeUsuario } from '../tipos'
import { abasDaTelevisao, abasDoAppDeCampo, abasDoAppDeEventos } from './abas'
import { areasDasAcoes, catalogoDeAcoes } from './acoes'
import { COLECOES } from './colecoes'
import { leColecao, leColecaoInteira, linhasDaPessoa, SEM_VINCULO } from './dados'
import { podeAbrir, semDadosParaOPapel } from './decidir'
import { podeFecharODecimo, podeLerMotivosDasAusencias, podeVerValores } from './direitos'
import { papeisDaEquipe } from './papeis'
import { papeisPadraoDaTela, secoesDoMenu, telasDoSistema } from './registro'

test('quem abre a tela pelo papel recebe os dados dela', () => {
  const vazias = [...papeisPadraoDaTela].flatMap(([key, papeis]) =>
    [...papeis].filter(p => semDadosParaOPapel(p, key)).map(p => `${key} para ${p}`),
  )
  expect(vazias).toEqual([])
})

test('chaves do registro servem de endereço, e as das outras listas existem nele', () => {
  // A key is one to 61 characters long, starts with a lower-case letter or digit, and otherwise
  // holds only those and hyphens.
  expect(Object.keys(telasDoSistema).filter(k => !/^[a-z0-9][a-z0-9-]{0,60}$/.test(k))).toEqual([])
  const citadas = [
    ...[...abasDoAppDeCampo, ...abasDoAppDeEventos, ...abasDaTelevisao].map(a => a.key),
    ...areasDasAcoes.flatMap(a => a.modulosQueAtivam ?? []),
  ]
  expect(citadas.filter(k => !Object.hasOwn(telasDoSistema, k))).toEqual([])
  const areas = areasDasAcoes.map(a => a.area)
  expect(catalogoDeAcoes.filter(a => !areas.includes(a.area))).toEqual([])
})

test('nenhum item se repete dentro de uma seção do menu', () => {
  const repetidos = secoesDoMenu.flatMap(s => {
    const chaves = s.items.filter(i => !i.foraDoMenu).map(i => i.key)
    // A key is repeated when its first position is not the current one. Items marked foraDoMenu
    // are left out before that, so they may share a key.
    return chaves.filter((k, i) => chaves.indexOf(k) !== i)
  })
  expect(repetidos).toEqual([])
})

test('cada papel tem por onde começar', () => {
  for (const papel of [...papeisDaEquipe, 'Cliente', 'Colaborador']) expect(podeAbrir(papel, 'dashboard')).toBe(true)
})

test('o seletor deixa de fora o que não se concede e marca o que também está num aplicativo', () => {
  const itens = secoesDoSeletor.flatMap(s => s.items)
  expect(secoesDoSeletor.map(s => s.id)).not.toContain('autoatendimento')
  expect(itens.map(i => i.key)).not.toContain('saas-clientes')
  expect(Object.fromEntries(itens.map(i => [i.key, i.tambemEm]))).toMatchObject({
    tarefas: 'campo',
    'eventos-campo': 'eventos',
    'painel-tv': 'tv',
    postos: undefined,
  })
})

test('leitura: a equipe por papel, os outros só o que é seu, o desconhecido ninguém', () => {
  expect(leColecaoInteira('despesas', { role: 'RH' })).toBe(false)
  expect(leColecaoInteira('despesas', { role: 'RH', extrasDoGrupo: ['Financeiro'] })).toBe(true)
  expect(leColecaoInteira('despesas', { role: 'Cliente', papeisExtras: ['Financeiro'] })).toBe(false)
  // A client reads invoices, though not necessarily the whole collection; which rows they get is
  // checked in the next test.
  expect(leColecao('faturas', { role: 'Cliente' })).toBe(true)
  expect(leColecao('inventada', { role: 'Admin', isSuperAdmin: true })).toBe(false)
  // Every plain object inherits a constructor, so a lookup that accepted inherited names would
  // take this for a known collection.
  expect(leColecao('constructor', { role: 'Admin' })).toBe(false)
  expect(leColecao('aparelhos_segredos', { role: 'Admin', isSuperAdmin: true })).toBe(false)
  // Ties two separate rules together: a role added to the readers of this collection must also be
  // allowed to read the reasons.
  for (const papel of COLECOES.ocorrencias_detalhe.leem) expect(podeLerMotivosDasAusencias(papel)).toBe(true)
})

test('as linhas de cada um; sem vínculo, nenhuma', () => {
  const perfil = { uid: 'u1', nome: 'Ana', clienteId: 'c1', gruposIds: ['g1'] } as PerfilDeUsuario
  expect(linhasDaPessoa('faturas', { role: 'Cliente' }, perfil)).toEqual([['clienteId', '==', 'c1']])
  expect(linhasDaPessoa('grupos', { role: 'Colaborador' }, perfil)).toEqual([['$id', 'in', ['g1']]])
  // The profile has no funcionarioId, so the filter compares with SEM_VINCULO instead of being
  // dropped; an empty filter list, as Financeiro gets below, would mean all the rows.
  expect(linhasDaPessoa('pontos', { role: 'Colaborador' }, perfil)).toEqual([['funcionarioId', '==', SEM_VINCULO]])
  expect(linhasDaPessoa('config', { role: 'Cliente' }, perfil)).toEqual([['$id', 'in', ['layout']]])
  expect(linhasDaPessoa('faturas', { role: 'Financeiro' }, perfil)).toEqual([])
})

// The fourth row shows the effect of listing a single general action: RH closes the 13º with no
// list, but not when only inserir is granted.
test.each([
  ['Financeiro', {}, true, true],
  ['RH', {}, false, true],
  ['RH', { papeisExtras: ['Financeiro'] }, true, true],
  ['RH', { acoes: { inserir: true } }, false, false],
  ['Operacional', {}, false, false],
])('%s com %o: vê valores %s, fecha o 13º %s', (role, permissoes, valores, decimo) => {
  expect(podeVerValores(role, permissoes)).toBe(valores)
  expect(podeFecharODecimo(role, permissoes)).toBe(decimo)
})
