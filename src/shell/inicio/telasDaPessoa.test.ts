import { expect, test } from 'vitest'
import type { ContextoDaPagina } from '@/sessao/contexto'
import { type Salas, tela } from './salas'
import { telasDaPessoa } from './telasDaPessoa'

/**
 * The name serves both as the export key and as the label compared below, so it can differ from
 * the place: meuEspelho is listed as "Espelho".
 */
const feita = (nome: string) => tela(async () => ({ [nome]: () => null }), nome)
const salas = {
  telas: { 'ponto-celular': feita('Ponto'), faturas: feita('Faturas'), aprovacoes: feita('Aprovações') },
  lugares: {
    portal: feita('Ir para o portal'),
    relogio: feita('Relógio'),
    relogioDeEventos: feita('Porta'),
    parear: feita('Parear'),
    meuEspelho: feita('Espelho'),
    painel: feita('Parede'),
    contador: feita('Contador'),
    console: feita('Console'),
  },
  pecas: { botaoDeAjuda: feita('Ajuda') },
  publicas: { '/portal/*': feita('Portal'), '/proposta/:token': feita('Proposta') },
} satisfies Salas

/**
 * The fixed head of the list for anyone who enters the office; "Ajuda" is there because the pieces
 * are added without asking for permission.
 */
const ESCRITORIO = ['EntradaDoApp', 'CorDoSistema', 'CascaDoQuiosque', 'Relógio', 'Ajuda']
const QUIOSQUE = ['CascaDoQuiosque', 'CorDoSistema', 'Parear']
const user = { uid: 'u1' }

// Order counts. Keys under "/app/" come before the two full-page ones, so the guard gets "Ponto"
// and "Aprovações" first and "Espelho" last.
test.each([
  ['ninguém', {}, []],
  ['um vigilante', { user, role: 'Colaborador' }, [...ESCRITORIO, 'Ponto', 'Aprovações', 'Espelho']],
  // O que só abre a quem tem uma pendência pode passar a abrir a qualquer hora.
  ['o financeiro', { user, role: 'Financeiro' }, [...ESCRITORIO, 'Faturas', 'Aprovações', 'Parede']],
  [
    'a televisão da parede',
    { user, role: 'Operacional', permissoes: { modulos: ['painel-tv'] } },
    [...ESCRITORIO, 'Aprovações', 'Parede'],
  ],
  ['o relógio de ponto', { user, role: 'Dispositivo', profile: {} }, [...QUIOSQUE, 'Relógio', 'Espelho']],
  ['o da porta', { user, role: 'Dispositivo', profile: { dispositivoTipo: 'eventos' } }, [...QUIOSQUE, 'Porta']],
  ['quem só tem o portal', { user, portal: {} }, ['Ir para o portal', 'Portal']],
  ['o contador', { user, contador: {} }, ['Contador']],
])('o aparelho guarda as telas que %s pode vir a abrir', (_, quem, nomes) => {
  // Everything starts as null, so each case reaches just the branch its own fields open.
  const ninguem = { user: null, portal: null, contador: null, profile: null, role: null, permissoes: null }
  const telas = telasDaPessoa({ ...ninguem, isSuperAdmin: false, ...quem } as unknown as ContextoDaPagina, salas)
  // Places left undefined become an empty array and vanish in the flatMap; a screen listed twice
  // would still fail the comparison.
  expect(telas.flatMap(guardada => guardada?.nome ?? [])).toEqual(nomes)
})
