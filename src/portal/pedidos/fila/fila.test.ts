/*
 * Tests two form checks without drawing a screen: the counter's questions with their errors, and
 * the ready answers of the configuration.
 */
import { expect, test } from 'vitest'
import { normalizarConfigDosPedidos } from '../configuracao'
import { errosDaConfig } from './ConfigDosPedidos'
import { errosDoBalcao, perguntasDoBalcao } from './RegistrarNoBalcao'

test('no balcão o material se escreve, e a falta dele aparece no campo em que se escreve', () => {
  const perguntas = perguntasDoBalcao('uniforme_troca')
  expect(perguntas.find(({ tipo }) => tipo === 'material')).toBeUndefined()
  expect(perguntas[0]).toMatchObject({ chave: 'item', rotulo: 'Qual material', obrigatorio: true })
  const hoje = '2026-03-11'
  // The reason is given, so what fails is the missing material, and its message must come under
  // item.
  expect(errosDoBalcao('uniforme_troca', { motivo: 'gasto' }, hoje)).toEqual({
    item: 'Escolha o material da lista ou escreva qual é.',
  })
  expect(errosDoBalcao('uniforme_troca', { motivo: 'gasto', item: 'Bota' }, hoje)).toEqual({})
})

test('uma resposta pronta pela metade não se salva', () => {
  const { respostas } = normalizarConfigDosPedidos({ respostas: { duvida: [] } })
  // An empty list of ready answers is no error, so the failure expected below can come only from
  // the half-written one.
  expect(Object.values(errosDaConfig({ respostas })).filter(Boolean)).toEqual([])
  // The title is filled and the text is a single space, which must count as empty.
  const meia = { ...respostas, duvida: [{ id: 'r1', titulo: 'Férias', texto: ' ' }] }
  expect(errosDaConfig({ respostas: meia })).toMatchObject({
    'titulo:duvida:r1': false,
    'texto:duvida:r1': expect.any(String),
  })
})
