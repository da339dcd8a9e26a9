import { expect, test } from 'vitest'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import type { ItemDoMenu } from '@/sessao/permissoes/telas/definicao'
import type { PerfilDeUsuario, Permissoes } from '@/sessao/tipos'
import { coresDoMenu } from '../identidade/coresDoMenu'
import { CHAVE_DE_AGORA } from './chavesAntigas'
import { iconeDaTela } from './iconesDasSecoes'
import { listaPara } from './menuDaPessoa'
import { ordenarItens, ordenarMenu } from './ordenarMenu'
import { primeiraTela } from './primeiraTela'

const item = (key: string, morava?: ItemDoMenu['morava']): ItemDoMenu => ({
  key,
  rotulo: key,
  roles: ['Admin'],
  morava,
})
const secoes = (...itensDeB: ItemDoMenu[]) => [
  { id: 'a', items: [item('a1'), item('a2')] },
  { id: 'b', items: [item('b1'), ...itensDeB] },
]

test.each([
  ['no alto de outra seção', [item('x', { secao: 'a', depoisDe: null })], 'a:x a:a1 a:a2 b:b1'],
  [
    'dois no alto, na ordem do menu',
    [item('x', { secao: 'a', depoisDe: null }), item('y', { secao: 'a', depoisDe: null })],
    'a:x a:y a:a1 a:a2 b:b1',
  ],
  ['depois de um item', [item('x', { secao: 'a', depoisDe: 'a1' })], 'a:a1 a:x a:a2 b:b1'],
  [
    'depois de um que também mudou',
    [item('x', { secao: 'a', depoisDe: 'y' }), item('y', { secao: 'a', depoisDe: 'a1' })],
    'a:a1 a:y a:x a:a2 b:b1',
  ],
  ['depois de ninguém: no pé do menu', [item('x', { secao: 'a', depoisDe: 'sumiu' })], 'a:a1 a:a2 b:b1 :x'],
])('item que mora %s', (_, itens, ordem) =>
  expect(
    ordenarItens(secoes(...itens))
      .map(i => `${i.secao}:${i.key}`)
      .join(' '),
  ).toBe(ordem),
)

test('cada tela do alto do menu tem o seu ícone, e os textos começam todos na mesma linha', () => {
  const doAlto = ordenarMenu().filter(({ secao, foraDoMenu }) => secao === 'inicio' && !foraDoMenu)
  expect(new Set(doAlto.map(({ key }) => iconeDaTela(key))).size).toBe(doAlto.length)
  expect(doAlto.filter(({ key }) => iconeDaTela(key) === iconeDaTela(''))).toEqual([])
})

test('uma chave antiga leva a uma tela que existe, e não toma o nome de nenhuma', () => {
  for (const [antiga, nova] of Object.entries(CHAVE_DE_AGORA)) {
    expect(telaDoSistema(antiga)).toBeUndefined()
    expect(telaDoSistema(nova)).toBeDefined()
  }
})

test('o telefone do posto não lista o ponto nem a despesa, que são de quem tem ficha', () => {
  const lista = (perfil: object) =>
    ['ponto-celular', 'despesa-campo', 'minha-ronda'].filter(key => listaPara(perfil as PerfilDeUsuario, key))
  expect(lista({ postoId: 'p1' })).toEqual(['minha-ronda'])
  expect(lista({ postoId: 'p1', funcionarioId: 'f1' })).toHaveLength(3)
})

const TUDO = () => true
test.each<[string, string | null, Permissoes, boolean, (key: string) => boolean, string | null]>([
  ['no computador, o início', 'Operacional', {}, true, TUDO, 'dashboard'],
  ['no celular, o aplicativo de campo', 'Operacional', {}, false, TUDO, 'campo'],
  ['no celular, quem não bate ponto', 'Financeiro', {}, false, TUDO, 'dashboard'],
  ['a primeira que já foi feita', 'RH', {}, true, key => key === 'ferias', 'ferias'],
  ['nenhuma feita ainda', 'RH', {}, true, () => false, 'dashboard'],
  ['só o que foi concedido', 'Operacional', { modulos: ['rondas'] }, true, key => key === 'rondas', 'rondas'],
  [
    'uma aba fora do menu',
    'Operacional',
    { modulos: ['eventos-campo-agenda'] },
    true,
    key => key.startsWith('eventos-campo'),
    'eventos-campo',
  ],
  ['o campo, no computador, só liberado', 'Colaborador', { modulos: ['campo'] }, true, TUDO, 'central-ajuda'],
  [
    'o campo, no computador, liberado',
    'Colaborador',
    { modulos: ['campo'], campoNoComputador: true },
    true,
    TUDO,
    'campo',
  ],
  ['um aparelho não abre nada', 'Dispositivo', {}, true, TUDO, null],
])('a primeira tela: %s', (_, role, permissoes, estaNoComputador, existe, esperada) => {
  expect(primeiraTela({ role, permissoes, isSuperAdmin: false, estaNoComputador, existe })).toBe(esperada)
})

test.each([
  ['as do ambiente', '#0f172a', '#e2e8f0', '#e2e8f0'],
  ['claro no claro vira escuro', '#f8fafc', '#e2e8f0', '#0f172a'],
  ['escuro no escuro vira branco', '#1e3a8a', '#334155', '#ffffff'],
])('o texto do menu se lê: %s', (_, corMenu, corTextoMenu, texto) =>
  expect(coresDoMenu({ corMenu, corTextoMenu })).toEqual({ fundo: corMenu, texto }),
)
