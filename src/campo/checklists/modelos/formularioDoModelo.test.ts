/*
 * These tests pin down what the template form does between opening and saving: copying, reading
 * the typed target, keeping the fields that belong to each kind of item, and refusing a form with
 * nothing to answer. Most go through formularioDoModelo and then registroDoModelo, so they check
 * the round trip and not one half of it. The last one checks the ready-made library against the
 * same reader that handles stored templates.
 */
import { expect, test } from 'vitest'
import { lerModelo } from '../checklistMotor'
import { errosDoModelo, formularioDoModelo, itemNovo, registroDoModelo } from './formularioDoModelo'
import { CATEGORIAS_DOS_MODELOS_PRONTOS, MODELOS_PRONTOS } from './modelosProntos'

const NOMES = { funcionarioNome: null, clienteNome: null, postoNome: null }
/**
 * Takes a stored template through the form and back to a record, as opening it and saving it
 * unchanged would.
 */
const gravado = (modelo: object, itens: object[] = []) =>
  registroDoModelo({ ...formularioDoModelo({ ...modelo, itens }) }, NOMES)

test('a cópia não pede o QR: as placas impressas são do outro modelo', () => {
  const modelo = { nome: 'Abertura', exigirQr: true, exigirAssinatura: true }
  expect(formularioDoModelo(modelo, true)).toMatchObject({
    nome: 'Abertura (cópia)',
    exigirQr: false,
    exigirAssinatura: true,
  })
  expect(formularioDoModelo(modelo).exigirQr).toBe(true)
})

test.each([
  ['', null],
  ['0', null],
  ['101', null],
  ['muito', null],
  ['87,6', 88],
])('a meta "%s" grava %s', (meta, esperada) => {
  expect(registroDoModelo({ ...formularioDoModelo(), meta }, NOMES).meta).toBe(esperada)
})

test('cada espécie de item grava só os campos dela, e salvar reativa o modelo', () => {
  const registro = gravado({ status: 'Inativo' }, [
    { nome: 'A', tipo: 'simnao', min: 3, unidade: 'V' },
    { nome: 'B', tipo: 'foto', obrigatorio: false, foto: 'opcional' },
    { nome: 'C', tipo: 'numero', min: 1 },
  ])
  const [a, b, c] = registro.itens
  expect(registro.status).toBe('Ativo')
  expect(a).toMatchObject({ respostaBoa: 'sim' })
  expect(a).not.toHaveProperty('min')
  // The photo item was given obrigatorio false and an optional photo, yet both come back forced,
  // because the photo is its whole answer.
  expect(b).toMatchObject({ obrigatorio: true, permiteNA: false, foto: 'sempre' })
  expect(c).toMatchObject({ min: 1, max: null, unidade: null })
})

test('um modelo só com itens em branco não se salva', () => {
  const form = { ...formularioDoModelo({ nome: 'X' }), itens: [itemNovo()] }
  expect(errosDoModelo(form)).toEqual({ nome: false, itens: 'Acrescente pelo menos um item.' })
})

test('um número cuja faixa está trocada reprovaria qualquer resposta', () => {
  const com = (min: number, max: number | null) =>
    errosDoModelo(formularioDoModelo({ nome: 'X', itens: [{ nome: 'Tensão', tipo: 'numero', min, max }] })).itens
  // 14 to 12 is reversed and gives the message, 12 to 14 is in order, and a null upper bound
  // leaves nothing to compare.
  expect([com(14, 12), com(12, 14), com(12, null)]).toEqual([
    'Em "Tensão", o menor valor é maior do que o maior: troque-os.',
    false,
    false,
  ])
})

test('a biblioteca cobre todas as categorias, sem ids repetidos, e se lê como está', () => {
  expect(new Set(MODELOS_PRONTOS.map(({ categoria }) => categoria))).toEqual(new Set(CATEGORIAS_DOS_MODELOS_PRONTOS))
  expect(new Set(MODELOS_PRONTOS.map(({ id }) => id)).size).toBe(MODELOS_PRONTOS.length)
  expect(MODELOS_PRONTOS.map(({ id }) => id)).toContain('supervisao-posto')
  // Reading a ready-made item a second time must change nothing, so a library entry that the
  // reader would correct fails here.
  for (const pronto of MODELOS_PRONTOS) expect(lerModelo(pronto).itens).toEqual(pronto.itens)
})
