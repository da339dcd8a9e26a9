/*
 * Checks contarMovimentos, which turns one write to a lotação into lines of the posts' ledger. The
 * earlier tests call it directly through `contar`, feeding it a before and an after state, and
 * compare the type, post and starting day of the lines. The last test goes through the test server
 * instead, so that the author, the person's company and each post's client reach the ledger along
 * with the write. Since `contar` fixes the clock, the expected days are constants.
 */
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { describe, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { MovimentoDoPosto } from '../tipos'
import { contarMovimentos } from './contarMovimentos'

/**
 * Carried by ANA, so it sits on both sides of a write unless a case overrides it; equal on both
 * sides, it counts as left over from an earlier write.
 */
const CARIMBO = { porNome: 'Marta', em: '1', motivo: 'pedido do cliente', loteId: 'lote' }
const ANA = { funcionarioId: 'ana', postoId: 'a', postoNome: 'A', tipoJornada: '6x1', alteracaoDaEscala: CARIMBO }
/**
 * Null stays null, standing for a lotação not yet created or already deleted, while {} means ANA
 * unchanged.
 */
const lotacao = (mais: object | null) => mais && { ...ANA, ...mais }
/**
 * No author, and instant 0: 1970-01-01T00:00Z is still the evening of 1969-12-31 in São Paulo, so
 * that is "today" for these cases.
 */
const contar = (antes: object | null, depois: object | null) =>
  contarMovimentos(
    { id: 'l', antes: lotacao(antes), depois: lotacao(depois) },
    null,
    0,
  ) as unknown as MovimentoDoPosto[]

// A lotação that is not in force counts as absent from its post. Hence ending it while changing
// postoId gives one reduction at the old post and no transfer, and deleting it once ended gives
// nothing. An interval of 0 is a real value, unlike an empty list or text.
test.each([
  ['criada', null, {}, ['acrescimo a']],
  ['reaberta', { status: 'Inativo' }, { status: 'Ativo' }, ['acrescimo a']],
  ['encerrada ao mudar de posto', {}, { status: 'Inativo', postoId: 'b' }, ['reducao a']],
  ['apagada', {}, null, ['reducao a']],
  ['apagada depois de encerrada', { status: 'Inativo' }, null, []],
  ['com outra jornada', {}, { tipoJornada: '5x2' }, ['alteracao a']],
  ['com campos vazios a mais e um dia trocado', {}, { diasFolga: [], diaBase: '', diasAjustados: [{}] }, []],
  ['com o intervalo zerado', {}, { intervaloMin: 0 }, ['alteracao a']],
])('lotação %s', (_, antes, depois, linhas) =>
  expect(contar(antes, depois).map(({ tipo, postoId }) => `${tipo} ${postoId}`)).toEqual(linhas),
)

test('a ida para a reserva técnica, e a volta dela, têm a data de que valem', () => {
  // `ate` is the last day at the former post, so the movement holds from the day after: 14
  // November gives 15 November.
  const foi = { postoId: '', anteriores: [{ campo: 'postoId', ate: '1969-11-14', valor: 'a' }] }
  const voltou = { anteriores: [...foi.anteriores, { campo: 'postoId', ate: '1969-12-01', valor: '' }] }
  expect(contar({}, foi)).toMatchObject([{ tipo: 'reducao', postoId: 'a', desde: '1969-11-15' }])
  expect(contar(foi, voltou)).toMatchObject([{ tipo: 'acrescimo', postoId: 'a', desde: '1969-12-02' }])
  // With no dated change to go by, the key is left out rather than written as undefined.
  expect(contar({ postoId: '' }, {})[0]).not.toHaveProperty('desde')
  // Desfeita a volta, os dias que ela dera ao posto saem do livro com ela.
  const daReserva = { anteriores: [{ campo: 'postoId', ate: '1969-12-01', valor: '' }] }
  expect(contar(daReserva, { postoId: '' })).toMatchObject([{ tipo: 'reducao', postoId: 'a', desde: '1969-12-02' }])
})

describe('a saída que só depois se registrou', () => {
  // O dia em que `contar` grava, em São Paulo.
  const HOJE = '1969-12-31'
  // `encerradaEm` is the first day out, not the last one worked. `em` differs from CARIMBO's,
  // which makes the stamp new and lets its date be read.
  const saiu = (encerradaEm?: string) => ({
    status: 'Inativo',
    alteracaoDaEscala: { ...CARIMBO, em: `${HOJE}T15:00:00Z`, encerradaEm },
  })
  const desde = (antes: object, depois: object) => contar(antes, depois).map(movimento => movimento.desde)

  // An arrival dated today leaves `desde` out, but a departure keeps it even then: whoever is out
  // from today had yesterday as the last day.
  test.each<[string, object, string | undefined]>([
    ['de dias antes', saiu('1969-12-28'), '1969-12-28'],
    ['da véspera', saiu(HOJE), HOJE],
    ['de hoje, depois do turno', saiu('1970-01-01'), '1970-01-01'],
    ['sem se dizer o último dia', saiu(), undefined],
  ])('tem a data de que vale: %s', (_, fora, dia) => expect(desde({}, fora)).toEqual([dia]))

  const de = (dia: string) => ({ criadoEm: { $i: Date.parse(`${dia}T15:00:00Z`) } })
  // Both ends are days out, so the return is the day after `ate`.
  const fora = (de: string) => ({ encerradaEntre: [{ de, ate: '1969-12-30' }] })
  // Each expected day is one ledger line, in order. In the third case the return to b dates from
  // the 28th, then the transfer from b to a writes two lines for the 29th. In the last, the person
  // is back on the 28th, out on the 30th and back again on the 31st, which is today and therefore
  // undefined.
  test.each<[string, object, object, ...(string | undefined)[]]>([
    ['desfeita logo, não deixa dia nenhum de fora', de('1969-10-01'), {}, '1969-12-28'],
    ['nem os de antes de chegar ao posto', de('1969-12-30'), {}, '1969-12-30'],
    [
      'e volta também ao posto de que depois mudou',
      { ...de('1969-10-01'), anteriores: [{ campo: 'postoId', ate: '1969-12-28', valor: 'b' }] },
      {},
      '1969-12-28',
      '1969-12-29',
      '1969-12-29',
    ],
    ['reaberta depois, só conta de novo desde então', de('1969-10-01'), fora('1969-12-28'), undefined],
    [
      'desfeita dias depois de se registrar, sai nos que esteve fora',
      de('1969-10-01'),
      fora('1969-12-30'),
      '1969-12-28',
      '1969-12-30',
      undefined,
    ],
  ])('%s', (_, lotada, volta, ...dias) =>
    expect(desde({ ...lotada, ...saiu('1969-12-28') }, { ...lotada, ...volta, status: 'Ativo' })).toEqual(dias),
  )
})

test('o motivo e o lote só valem quando o carimbo veio com esta gravação', () => {
  expect(contar({}, { tipoJornada: '5x2' })).toMatchObject([{ motivo: null, loteEscalaId: null, porNome: null }])
  expect(contar({}, { tipoJornada: '5x2', alteracaoDaEscala: { ...CARIMBO, em: '2' } })).toMatchObject([
    { motivo: 'pedido do cliente', loteEscalaId: 'lote', detalhe: 'de 6x1 para 5x2' },
  ])
})

const servidor = await abrirServidorDosTestes()

test('uma transferência entra no livro dos dois postos, com a data dela, quem gravou, a empresa da pessoa e o cliente de cada um', async () => {
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const ontem = somarDias(hoje(), -1)
  await servidor.banco.gravar(`${raiz}/funcionarios/ana`, { nome: 'Ana', empresaId: 'norte' })
  for (const id of ['a', 'b']) await servidor.banco.gravar(`${raiz}/postos/${id}`, { clienteId: `de ${id}` })
  await servidor.banco.gravar(`${raiz}/escalas/l`, ANA)
  await servidor.banco.mesclar(`${raiz}/usuarios/${servidor.uids.Operacional}`, { nome: 'Olga' })
  const { nuvem } = await entrarNoTeste(servidor, 'Operacional')
  // The stamp names somebody else on purpose: the name of the authenticated author must win over
  // it.
  await atualizarDocumento(documentoPorCaminho(nuvem.banco, `${raiz}/escalas/l`), {
    postoId: 'b',
    postoNome: 'B',
    valeDesde: ontem,
    alteracaoDaEscala: { porUid: servidor.uids.Operacional, porNome: 'Outra pessoa', em: '2' },
  })
  const ida = {
    postoOrigemId: 'a',
    postoDestinoId: 'b',
    detalhe: `de A para B, desde ${diaBr(ontem)}`,
    desde: ontem,
    porNome: 'Olga',
    empresaDaPessoa: 'norte',
  }
  // The first line comes from creating the lotação at post a; the transfer then adds one line for
  // each post.
  expect(await servidor.banco.buscar(`${raiz}/postos_movimentos`)).toMatchObject([
    { tipo: 'acrescimo', empresaDaPessoa: 'norte', clienteDoPostoId: 'de a' },
    { tipo: 'transferencia', postoId: 'a', clienteDoPostoId: 'de a', ...ida },
    { tipo: 'transferencia', postoId: 'b', clienteDoPostoId: 'de b', ...ida },
  ])
})
