/*
 * Exercises the queue of refused attempts from recording to sending and reloading: hourly
 * grouping, removal of personal data, the hourly ceiling, and changes made during a send. Each
 * test starts from an empty queue and passes on the one returned, since recording does not alter
 * its input.
 */
import { expect, test } from 'vitest'
import {
  documentoDaTentativa,
  type FilaDeTentativas,
  filaVazia,
  idDaTentativa,
  lerFilaDeTentativas,
  marcarComoEnviada,
  registrarTentativaDaPessoa,
  registrarTentativaSemNome,
  type TentativaDaPessoa,
  tentativasPorEnviar,
} from './filaDeTentativas'

const evento = { eventoId: 'e1', eventoData: '2026-10-20', localId: 'c1' }
const em = (hora: string) => Date.parse(`2026-10-20T${hora}:00Z`)
const ana: TentativaDaPessoa = {
  prestadorId: 'ana',
  prestadorNome: ' Ana   Lima ',
  motivo: 'ja_fez_checkin',
  acao: 'entrada',
  via: 'rosto',
}
/**
 * Each call repeats the same refusal for the same person unless a field is overridden, so repeated
 * calls hit the same key within an hour.
 */
const soma = (fila: FilaDeTentativas, hora: string, muda: Partial<TentativaDaPessoa> = {}) =>
  registrarTentativaDaPessoa(fila, evento, { ...ana, ...muda }, em(hora))

test('a mesma negada na mesma hora é um registro só, que cresce; na hora seguinte começa outro', () => {
  const fila = ['21:05', '21:20', '21:50', '22:01'].reduce((f, hora) => soma(f, hora), filaVazia())
  const [primeira, segunda] = tentativasPorEnviar(fila)
  expect(primeira).toMatchObject({
    prestadorNome: 'Ana Lima',
    contagem: 3,
    primeiraEmMs: em('21:05'),
    ultimaEmMs: em('21:50'),
  })
  expect(segunda).toMatchObject({ contagem: 1 })
  expect(idDaTentativa('t1', primeira!)).not.toBe(idDaTentativa('t2', primeira!))
  // An id containing the key separator is refused, and toBe checks that the very same queue object
  // comes back.
  expect(soma(fila, '22:02', { prestadorId: 'a__b' })).toBe(fila)
})

test('o detalhe e os CPFs digitados nunca dizem de quem são', () => {
  const comDetalhe = soma(filaVazia(), '21:05', { detalhe: 'CPF 123.456.789-09, tel 11987654321' })
  expect(tentativasPorEnviar(comDetalhe)[0]).toMatchObject({ detalhe: 'CPF #, tel #' })
  const digitou = (fila: FilaDeTentativas, cpf: string) =>
    registrarTentativaSemNome(fila, evento, 'cpf_nao_encontrado', em('21:10'), cpf)
  // All three entries are counted, but only one mask is kept: the first two are the same number
  // and the third fails validation.
  const [item] = tentativasPorEnviar(['52998224725', '52998224725', '11111111111'].reduce(digitou, filaVazia()))
  expect(documentoDaTentativa('t1', item!)).toMatchObject({
    contagem: { cpf_nao_encontrado: 3 },
    cpfsNaoEncontrados: ['***.982.247-**'],
  })
})

test('depois de 200 pessoas numa hora, quem chega de novo só se conta; quem já estava continua a somar', () => {
  let fila = filaVazia()
  // p0 to p199 fill the 200 records; p200 falls into the device's record, giving 201 items.
  for (let i = 0; i < 201; i++) fila = soma(fila, '21:05', { prestadorId: `p${i}` })
  fila = soma(fila, '21:06', { prestadorId: 'p0' })
  const itens = tentativasPorEnviar(fila)
  expect(itens).toHaveLength(201)
  expect(itens.find(({ tipo }) => tipo === 'aparelho')).toMatchObject({ contagem: { acima_do_teto: 1 } })
  // Keys keep insertion order, so the first one belongs to p0, who was counted again despite the
  // ceiling.
  expect(fila.itens).toMatchObject({ [Object.keys(fila.itens)[0]!]: { contagem: 2 } })
})

test('o que cresceu durante o envio vai de novo; o que se estragou no aparelho se larga', () => {
  const fila = soma(filaVazia(), '21:05')
  const [chave, item] = Object.entries(fila.itens)[0]!
  // Version 1 is confirmed when the item is already at version 2, so it stays pending until 2 is
  // confirmed.
  const cresceu = marcarComoEnviada(soma(fila, '21:06'), chave, item.versao)
  expect(tentativasPorEnviar(cresceu)).toHaveLength(1)
  expect(tentativasPorEnviar(marcarComoEnviada(cresceu, chave, 2))).toEqual([])

  expect(lerFilaDeTentativas(JSON.stringify(cresceu), em('23:00'))).toEqual(cresceu)
  // One item has a last time outside its own hour, one is null and one has an unknown reason; each
  // is dropped.
  const deOutraHora = { itens: { x: { ...item, ultimaEmMs: em('22:05') }, y: null, z: { ...item, motivo: 'x' } } }
  for (const estragada of ['{', null, { itens: 3 }, deOutraHora])
    expect(lerFilaDeTentativas(estragada, em('23:00'))).toEqual(filaVazia())
  // The item is from 21:05, so this reading falls 51 hour slots later, past the 48 that are kept.
  expect(lerFilaDeTentativas(cresceu, em('23:00') + 49 * 3_600_000)).toEqual(filaVazia())
})
