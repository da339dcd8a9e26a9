/*
 * Exercises the permission decisions against the real menu registry and action tables, with no
 * mocks, so a change in those tables can fail a case here. The first group covers opening screens
 * and showing menu items; the second covers actions, their defaults and the refusal messages. Two
 * pieces of state outlive a call, the support place and the company defaults, and the tests that
 * set them put them back.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { permissaoDoMovimento, permissaoDoMovimentoDePatrimonio } from './acoes'
import {
  decisaoExplicita,
  definirPadroesDoAmbiente,
  itemVisivel,
  motivoSemPermissaoPatrimonio,
  papeisPadraoDaAcao,
  podeAbrir,
  podeAcaoEspecial,
  podeEditarPonto,
  podeFazer,
  semDadosParaOPapel,
} from './decidir'
import { secoesDoMenu, telasDoMenu } from './registro'
import { guardarEscolhaDoMenuDoSuporte, informarLugarDoSuporte } from './suporte'

/**
 * The same key can sit in several menu sections with different roles, as "chamados" does, so the
 * section picks which item is meant; without one, the first entry registered for the key is used.
 */
const item = (key: string, secao?: string) =>
  secao ? secoesDoMenu.find(s => s.id === secao)!.items.find(i => i.key === key)! : telasDoMenu.get(key)![0]!

describe('abrir telas', () => {
  // Each row holds title, role, screen key, permissions and expected answer. In the tab rows,
  // granting "eventos-campo-agenda" also adds its application "eventos-campo" to the granted set,
  // but not the sibling "eventos-campo-criar", so the first opens and the second does not.
  test.each([
    ['Admin abre fora da própria lista', 'Admin', 'postos', { modulos: ['despesas'] }, true],
    ['sem lista vale o papel', 'Operacional', 'postos', {}, true],
    ['o papel não alcança', 'Operacional', 'despesas', {}, false],
    ['com lista, só o que está nela', 'Operacional', 'postos', { modulos: ['rondas'] }, false],
    ['a lista dá tela que o papel não tem', 'RH', 'rondas', { modulos: ['rondas'] }, true],
    ['papel extra abre as telas da área', 'Operacional', 'funcionarios', { papeisExtras: ['RH'] }, true],
    ['Suprimentos abre o almoxarifado', 'Colaborador', 'almoxarifado', { papeisExtras: ['Suprimentos'] }, true],
    ['extra da equipe não vale para colaborador', 'Colaborador', 'funcionarios', { papeisExtras: ['RH'] }, false],
    ['extra não vale para cliente', 'Cliente', 'almoxarifado', { papeisExtras: ['Suprimentos'] }, false],
    ['a lista não passa por cima dos dados', 'Operacional', 'conciliacao', { modulos: ['conciliacao'] }, false],
    [
      'com o extra, os dados chegam',
      'RH',
      'conciliacao',
      { modulos: ['conciliacao'], papeisExtras: ['Financeiro'] },
      true,
    ],
    ['toda a equipe vê, diga o que disser a lista', 'RH', 'gestor-caixa', { modulos: ['postos'] }, true],
    ['só com concessão', 'Operacional', 'eventos-campo-ordem-chegada', {}, false],
    ['uma aba abre o aplicativo dela', 'Colaborador', 'eventos-campo', { modulos: ['eventos-campo-agenda'] }, true],
    ['e não abre as outras', 'Colaborador', 'eventos-campo-criar', { modulos: ['eventos-campo-agenda'] }, false],
    ['chave desconhecida só com lista', 'RH', 'toString', {}, false],
    ['chave desconhecida para o Admin', 'Admin', 'tela-de-amanha', {}, true],
    ['tela da plataforma', 'Admin', 'saas-clientes', { modulos: ['saas-clientes'] }, false],
  ])('%s', (_, role, key, permissoes, abre) => expect(podeAbrir(role, key, permissoes)).toBe(abre))

  // Visibility belongs to the item, not the key: an Admin sees "chamados" under "operacoes" but
  // not under "portal-cliente". The menu's own hiding rule runs before the Admin shortcut, which
  // is why "minha-ronda" can be hidden from an Admin and still open.
  test('o menu esconde o que ainda abre pelo endereço', () => {
    expect(itemVisivel(item('minha-ronda'), 'Colaborador')).toBe(true)
    expect(itemVisivel(item('minha-ronda'), 'Admin')).toBe(false)
    expect(podeAbrir('Admin', 'minha-ronda')).toBe(true)
    expect(itemVisivel(item('chamados', 'portal-cliente'), 'Cliente')).toBe(true)
    expect(itemVisivel(item('chamados', 'portal-cliente'), 'Admin')).toBe(false)
    expect(itemVisivel(item('chamados', 'operacoes'), 'Admin')).toBe(true)
  })

  // With no role, a super admin is treated as Admin. After the support place is set, the same call
  // for "saas-clientes" flips to false, while "postos" stays open because the Admin role still
  // answers for it.
  test('a equipe da plataforma vê tudo, até escolher ver como o cliente', () => {
    expect(podeAbrir(null, 'saas-clientes', null, true)).toBe(true)
    informarLugarDoSuporte('acme', 'acme')
    expect(podeAbrir(null, 'saas-clientes', null, true)).toBe(false)
    expect(podeAbrir(null, 'postos', null, true)).toBe(true)
    // The place is kept between calls, so it is cleared here before other tests ask about screens.
    informarLugarDoSuporte(null, '')
    expect(() => guardarEscolhaDoMenuDoSuporte('tudo')).not.toThrow()
  })

  test('dados que não chegam', () => {
    expect(semDadosParaOPapel('Operacional', 'funcionarios')).toBe(true)
    expect(semDadosParaOPapel('Operacional', 'funcionarios', ['RH'])).toBe(false)
    // Without a role the function raises no objection; this false does not mean that the data
    // arrives.
    expect(semDadosParaOPapel(null, 'funcionarios')).toBe(false)
  })
})

describe('ações', () => {
  // The company defaults live in a module variable. Null brings back the built-in ones before each
  // case, and again afterwards so that nothing leaks into another test.
  beforeEach(() => definirPadroesDoAmbiente(null))
  afterEach(() => definirPadroesDoAmbiente(null))

  // For general actions, what counts is whether the map holds any general key, whatever its value.
  // { inserir: false } switches Financeiro to explicit grants, so "excluir" is refused for lack of
  // its own true; { almoxReceber: false } holds only a special key, so team membership still
  // allows "inserir".
  test.each([
    ['colaborador pede troca', 'Colaborador', 'escalaTrocaPedir', undefined, true],
    ['mas não lança', 'Colaborador', 'escalaTrocaLancar', undefined, false],
    ['aprovar benefício nem o Admin, sem concessão', 'Admin', 'beneficiosAprovarPedido', {}, false],
    ['com ela, sim', 'Financeiro', 'beneficiosAprovarPedido', { beneficiosAprovarPedido: true }, true],
    ['cliente nunca', 'Cliente', 'almoxReceber', { almoxReceber: true }, false],
    ['geral sem mapa, para a equipe', 'Financeiro', 'inserir', undefined, true],
    ['geral só com especiais no mapa', 'Financeiro', 'inserir', { almoxReceber: false }, true],
    ['uma geral no mapa fecha as outras', 'Financeiro', 'excluir', { inserir: false }, false],
    ['geral para quem não é da equipe', 'Colaborador', 'inserir', undefined, false],
    ['o que todo objeto herda não é concessão', 'Financeiro', 'constructor', { inserir: true }, false],
  ])('%s', (_, role, chave, acoes, pode) => expect(podeFazer(role, chave, { acoes })).toBe(pode))

  test('a empresa troca os papéis de algumas ações, e um ajuste torto fecha', () => {
    // Three different outcomes: an empty list is valid and leaves no default role, "fichaBanco" is
    // not adjustable so its entry is ignored, and the string "RH" is not a list, so it counts as
    // empty.
    definirPadroesDoAmbiente({ escalaTrocaPedir: [], fichaBanco: ['Operacional'], almoxReceber: 'RH' })
    expect(podeFazer('Colaborador', 'escalaTrocaPedir')).toBe(false)
    expect(papeisPadraoDaAcao('fichaBanco')).toEqual(['RH'])
    expect(podeFazer('RH', 'almoxReceber')).toBe(false)
    // Admin passes before the defaults are read, so a malformed setting cannot shut that role out.
    expect(podeFazer('Admin', 'almoxReceber')).toBe(true)
    // A value that is not an object clears the earlier settings, so Colaborador regains the
    // built-in default.
    definirPadroesDoAmbiente('nada')
    expect(podeFazer('Colaborador', 'escalaTrocaPedir')).toBe(true)
  })

  // The person's own boolean settles the matter before the group is read, which is why the last
  // row gives true despite the malformed group value.
  test.each([
    [{ x: false }, { x: true }, false],
    [{ x: true }, { x: false }, true],
    [{}, { x: true }, true],
    [{}, {}, null],
    [{}, { x: 'sim' }, 'invalido'],
    [{ x: true }, { x: 'sim' }, true],
  ])('decisão de %o com o grupo %o', (proprias, doGrupo, decisao) =>
    expect(decisaoExplicita('x', proprias, doGrupo)).toBe(decisao),
  )

  test('valor torto do grupo recusa mesmo quem teria por padrão', () => {
    // "sim" is neither a boolean nor absent, so the decision is "invalido" and the role default is
    // never tried. With an empty group the decision is null and RH passes by default; ativo: false
    // refuses before either step.
    const contexto = { papelBase: 'RH', papeis: ['RH'], doGrupo: { almoxReceber: 'sim' } }
    expect(podeAcaoEspecial('almoxReceber', contexto)).toBe(false)
    expect(podeAcaoEspecial('almoxReceber', { ...contexto, doGrupo: {} })).toBe(true)
    expect(podeAcaoEspecial('almoxReceber', { ...contexto, doGrupo: {}, ativo: false })).toBe(false)
  })

  test('corrigir o ponto é do RH, de base ou extra', () => {
    expect(podeEditarPonto('Operacional', {})).toBe(false)
    expect(podeEditarPonto('Operacional', { papeisExtras: ['RH'] })).toBe(true)
    // Having the RH role is necessary but not enough: "pontoEditar" must pass as well, and this
    // map grants only "inserir".
    expect(podeEditarPonto('RH', { acoes: { inserir: true } })).toBe(false)
  })

  // The message names the first missing permission. RH may move assets by default, but { editar:
  // true } puts a general action in the map without "inserir", so that one is reported;
  // Colaborador already fails on moving.
  test('a recusa diz a permissão que falta', () => {
    expect(motivoSemPermissaoPatrimonio('RH', {})).toBeNull()
    expect(motivoSemPermissaoPatrimonio('RH', { acoes: { editar: true } })).toBe(
      'Você não tem a permissão "Inserir dados". Peça ao Administrador: Usuários & Permissões → Cadastros e relatórios → "Inserir dados" (no grupo ou só para você).',
    )
    expect(motivoSemPermissaoPatrimonio('Colaborador', {})).toBe(
      'Você não tem a permissão "Entregar, receber e transferir bens". Peça ao Administrador: Usuários & Permissões → Patrimônio e almoxarifado → "Entregar, receber e transferir bens" (no grupo ou só para você).',
    )
  })

  test('permissão de cada movimento', () => {
    expect(permissaoDoMovimento('perda')).toBe('almoxAjustar')
    expect(permissaoDoMovimentoDePatrimonio('reativacao')).toBe('patrimonioBaixa')
    // A name that every object inherits must not be taken for a known movement.
    expect(permissaoDoMovimentoDePatrimonio('toString')).toBeUndefined()
  })
})
