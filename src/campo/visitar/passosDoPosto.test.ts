/*
 * Checks the steps by calling their mudar directly on a visit built in memory, with no screen,
 * network or storage. The cases cover what must be preserved when a step meets a visit that
 * already has data.
 */
import { expect, test } from 'vitest'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../checklists/limites'
import { fotosDaObrigacao, ocorrenciaVista, resumoEscrito } from './passosDoPosto'
import { montarVisitasDaRota, type ParadaDaRota } from './visitaEstado'

const parada = { postoId: 'a', postoNome: 'Portaria', ordem: 1 } as ParadaDaRota
/**
 * One stop yields one visit, with 'Fachada' at position 0 and 'Livro' at position 1.
 */
const visita = montarVisitasDaRota({
  paradas: [parada],
  obrigacoes: ['Fachada', 'Livro'],
  checklistId: '',
  checklistNome: '',
})[0]!

test('acertar o resumo não muda a hora em que a visita se completou; apagá-lo, sim', () => {
  // A fixed hour, so finding it again proves it was carried over and not taken from the clock.
  const escrito = { ...visita, resumo: 'Tudo em ordem', resumoEm: '2026-11-30T12:00:00.000Z' }
  expect(resumoEscrito(parada, ' Tudo em ordem. ').mudar(escrito, [])).toMatchObject({
    resumo: 'Tudo em ordem.',
    resumoEm: escrito.resumoEm,
  })
  expect(resumoEscrito(parada, ' ').mudar(escrito, []).resumoEm).toBeNull()
})

test('as fotos somam-se às da obrigação delas, até ao máximo', () => {
  // One path more than the maximum, so the last must be cut.
  const caminhos = Array.from({ length: MAXIMO_DE_FOTOS_POR_ITEM + 1 }, (_, i) => `foto-${i}`)
  const { obrigacoes } = fotosDaObrigacao(parada, 1, caminhos).mudar(visita, caminhos)
  // The step aimed at position 1, so its neighbour must stay equal.
  expect(obrigacoes[0]).toEqual(visita.obrigacoes[0])
  expect(obrigacoes[1]?.fotos).toEqual(caminhos.slice(0, MAXIMO_DE_FOTOS_POR_ITEM))
  expect(obrigacoes[1]?.feitaEm).toBeTruthy()
})

test('uma ocorrência só responde à pergunta a quem a estava respondendo, ou já a tinha respondido', () => {
  const achado = { texto: 'Portão aberto', fotos: [] }
  const registrar = (respondendo: boolean, antes = visita) =>
    ocorrenciaVista(parada, { ...achado, respondendo }).mudar(antes, []).ocorrencia?.resposta
  expect(registrar(true)).toBe('sim')
  expect(registrar(false)).toBe(undefined)
  // An earlier 'nao' gives way to 'sim' even when the question is not being answered now.
  expect(registrar(false, { ...visita, ocorrencia: { resposta: 'nao', em: '' } })).toBe('sim')
})
