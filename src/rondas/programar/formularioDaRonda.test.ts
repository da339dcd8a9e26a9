/*
 * Exercises the form rules without rendering anything: merging windows, validating a window or a
 * whole patrol, and converting the typed form into a record. Small builders produce valid data,
 * and each table row changes just what its message is about.
 */
import { describe, expect, it } from 'vitest'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { JanelaBase, PontoDeRonda } from '../tipos'
import * as form from './formularioDaRonda'

const cadastro = { clienteDoPosto: () => 'c1', nomeDaPessoa: () => 'Rui' }
const pontos = ['A', 'B', 'C'].map((id, i) => ({ id, nome: id, lat: i, lng: 0, raioM: 25, ordem: i + 1 }))
/**
 * The start time serves as the id, so windows built with different starts have different ids.
 */
const janela = (inicio: string, fim: string, ...pontoIds: string[]): JanelaBase => ({
  id: inicio,
  inicio,
  fim,
  pontoIds,
})
/**
 * Mode stays "fixo" and the numbers stay blank unless a case overrides them.
 */
const rascunho = (inicio: string, fim: string, ...pontoIds: string[]) => ({
  ...form.JANELA_EM_BRANCO,
  inicio,
  fim,
  pontoIds,
})
/**
 * A base point patrol that passes validation as it stands; the row with no changes below confirms
 * it, so a message in another row comes from that row's change.
 */
const base = (mudancas: Partial<form.FormularioDaRonda>) => ({
  ...form.formularioDaRonda({ nome: 'Noite', tipo: 'permanencia', checkpoints: pontos }),
  janelasBase: [janela('19:00', '22:00', 'A')],
  ...mudancas,
})

describe('juntar duas janelas cobre o horário das duas', () => {
  // In the fourth row the second window starts first: 01:00 comes 120 minutes after 23:00, within
  // its 180, and 03:00 is the later end. In the fifth they only meet at 22:00, so they stay apart.
  // In the last, 660 + 840 = 1500 minutes would exceed the 1440 of a day.
  it.each([
    ['23:00–06:00', '01:00–06:00', '23:00–06:00'],
    ['19:00–22:00', '19:00–23:00', '19:00–23:00'],
    ['19:00–23:00', '22:00–06:00', '19:00–06:00'],
    ['01:00–03:00', '23:00–02:00', '23:00–03:00'],
    ['19:00–22:00', '22:00–23:00', null],
    ['08:00–20:00', '19:00–09:00', null],
  ])('%s com %s', (a, b, juntas) => {
    const [um, outro] = [a, b].map(texto => {
      const [inicio = '', fim = ''] = texto.split('–')
      return { inicio, fim }
    }) as [JanelaBase, JanelaBase]
    // Tried in both orders, since the result must not depend on which window is the existing one.
    for (const par of [form.horarioDasDuas(um, outro), form.horarioDasDuas(outro, um)])
      expect(par && `${par.inicio}–${par.fim}`).toBe(juntas)
  })

  it('com os pontos das duas, e compartilhada', () => {
    const existente = janela('19:00', '22:00', 'A')
    // The two windows have one point each; together they have two, which forces the shared mode.
    const [junta, ...outras] = form.comAsDuasJuntas([existente], existente, rascunho('19:00', '22:00', 'B'))
    expect(junta).toMatchObject({ id: existente.id, pontoIds: ['A', 'B'], modo: 'compartilhado' })
    expect(outras).toEqual([])
  })
})

it.each([
  ['sem horário', rascunho('22:00', '', 'A'), 'Preencha o horário: "Das" e "Às".'],
  ['sem duração', rascunho('22:00', '22:00', 'A'), 'O início e o fim não podem ser o mesmo horário.'],
  ['com um ponto que já não existe', rascunho('22:00', '06:00', 'Z'), 'Marque pelo menos um ponto.'],
  ['fixa com dois', rascunho('22:00', '06:00', 'A', 'B'), /^Ponto fixo cobra um ponto só/],
  [
    'compartilhada com um',
    { ...rascunho('22:00', '06:00', 'A'), modo: 'compartilhado' as const },
    /^Compartilhado precisa/,
  ],
])('a janela %s não entra', (_, nova, frase) => {
  // The draft with point "Z" fails as if nothing were marked, because ids absent from the list are
  // not counted.
  expect(primeiroErro(form.errosDaJanela(nova, pontos))).toMatch(frase)
})

it.each([
  [{ nome: ' ' }, 'Dê um nome à ronda.'],
  [{ checkpoints: [] }, 'Marque pelo menos 1 ponto base no mapa.'],
  [{ janelaNova: rascunho('19:00', '') }, /não tocou em "Adicionar janela"/],
  [{ janelaAberta: { id: 'x', ...rascunho('19:00', '') } }, /^A janela 19:00–\? está aberta/],
  [{ janelasBase: [] }, /^Adicione pelo menos uma janela/],
  [{ checkpoints: pontos.slice(1) }, 'Toda janela precisa de pelo menos um ponto marcado.'],
  [{ tipo: 'percurso' as const, checkpoints: pontos.slice(2) }, 'Marque pelo menos 2 checkpoints no mapa.'],
  [{}, /^$/],
])('não se salva com %o', (mudancas, frase) => {
  // The empty string stands in for no error, so the last row can match /^$/. Slicing off the first
  // point removes "A", the one its window uses.
  expect(primeiroErro(form.errosDaRonda(base(mudancas))) || '').toMatch(frase)
})

it('grava os números com os seus mínimos e o cliente do posto', () => {
  // Traced values: -3 rises to the minimum 0, 3 rises to 5, blank takes the default 30, and 0
  // counts as not filled in, giving 60.
  const digitado = { alertaToleranciaMin: '-3', alertaRepetirMin: '3', silencioMin: '', duracaoMin: '0', postoId: 'p1' }
  const guardas = [{ funcionarioId: 'f1', nome: 'Rui' }]
  expect(form.registroDaRonda(base({ ...digitado, guardas }), cadastro)).toMatchObject({
    clienteId: 'c1',
    duracaoMin: 60,
    visivelA: ['p1', 'f1'],
    alertasBase: { toleranciaMin: 0, repetirMin: 5, silencioJustificativaMin: 30 },
  })
})

it('a ronda sem horários e com etiquetas por cadastrar se salva, com os dois avisos', () => {
  // All three points ask for a tag and have no number, hence the plural and the count of 3 in the
  // warning.
  const checkpoints = pontos.map((ponto): PontoDeRonda => ({ ...ponto, confirmacao: 'nfc' }))
  expect(form.faltasDaRonda({ tipo: 'percurso', checkpoints, horarios: [] })).toEqual([
    expect.stringMatching(/^3 pontos de etiqueta estão sem a etiqueta cadastrada/),
    expect.stringMatching(/^Atenção: SEM horários de volta/),
  ])
})

it('o cliente que veio do posto muda com ele; o que se escolheu fica', () => {
  const postos = { clienteDoPosto: (id: string) => `de-${id}` }
  // "de-p1" is what the register gives for p1, so it is cleared; "outro" differs and the result
  // leaves clienteId out.
  expect(form.noutroPosto({ postoId: 'p1', clienteId: 'de-p1' }, 'p2', postos)).toEqual({
    postoId: 'p2',
    clienteId: '',
  })
  expect(form.noutroPosto({ postoId: 'p1', clienteId: 'outro' }, 'p2', postos)).toEqual({ postoId: 'p2' })
})
