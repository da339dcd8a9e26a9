/*
 * Exercises FormularioAberto against an imitation server, a Map that plays the device storage and
 * a fake clock. `abrir` puts these together: `responder` decides what the server replies,
 * `pedidos` records each answer sent, and `aparelho` shows what is still kept locally. The tests
 * usually write an answer, move the clock and then compare the three with the state read from the
 * form. They cover delays, retries, version conflicts, refusals and the change of person on the
 * same device.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DadosDaPagina, PedidoDeResposta, PedirPeloLink, RespostaAoResponder } from './contrato'
import { FormularioAberto } from './FormularioAberto'
import type { PorMandar, RespostaPorMandar } from './guardadosNoAparelho'

// Pauses and retries run only when a test moves the clock, so delays of up to a minute can be
// checked to the millisecond without waiting.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ANA = { nome: 'Ana', email: 'ana@cliente.example' }
const PROGRESSO = { estado: 'amarelo', respondidas: 1, obrigatorias: 2 } as const
const contador = (nome: string) => ({ forma: 'unica', valores: { nome } }) as const
/**
 * The server's acceptance, carrying the version that the next write must be based on.
 */
const salva = (versao: number): RespostaAoResponder => ({ ok: true, versao, progresso: PROGRESSO, reabriu: false })

/**
 * One area with no saved answers, so its questions start at version 0.
 */
const DADOS: DadosDaPagina = {
  link: 'l1',
  empresa: 'Alfa',
  setores: [{ id: 'fiscal', progresso: PROGRESSO, concluidoEm: null, precisaCodigo: false, respostas: {} }],
  empresas: [],
  listas: {},
}

/**
 * Passing the same Map to a second call imitates closing and reopening the page on the same
 * device.
 */
function abrir(aparelho = new Map<string, RespostaPorMandar>(), dados = DADOS) {
  const porMandar: PorMandar = {
    ler: id => aparelho.get(id) ?? null,
    // Map.set returns the Map, so this reports true: the answer was stored.
    guardar: (id, resposta) => !!aparelho.set(id, resposta),
    apagar: id => void aparelho.delete(id),
  }
  const pedidos: PedidoDeResposta[] = []
  // Accepts everything as version 1 unless a test replaces the reply.
  const responder = vi.fn<(pedido: PedidoDeResposta) => Promise<RespostaAoResponder>>(async () => salva(1))
  // Requests to open or to finish an area are answered here and never reach `pedidos`, so its
  // length counts only the answers sent.
  const pedir = vi.fn(async (pedido: { acao: string }) => {
    if (pedido.acao === 'abrir') return dados
    if (pedido.acao === 'concluir') return { ok: true }
    pedidos.push(pedido as never)
    return responder(pedido as never)
  })
  const formulario = new FormularioAberto(pedir as unknown as PedirPeloLink, porMandar, dados, ANA)
  // A function and not a value, so each call reads the state of that moment.
  const noContador = () => formulario.ler().perguntas.contador!
  return { formulario, aparelho, pedidos, responder, noContador }
}

test('a resposta vai sozinha depois de uma pausa, e o aparelho a esquece quando chega', async () => {
  const { formulario, aparelho, pedidos, noContador } = abrir()
  formulario.escrever('contador', { rascunho: contador('R') })
  // Written again before the pause ends, so only the second text is sent.
  formulario.escrever('contador', { rascunho: contador('Rui') })
  // The clock has not moved yet: the device copy is made on writing, before any request. Version 0
  // says that it is based on nothing saved.
  expect(aparelho.get('contador')).toMatchObject({ rascunho: contador('Rui'), versao: 0 })
  await vi.runAllTimersAsync()
  expect(pedidos).toMatchObject([{ valor: contador('Rui'), versao: 0, quem: ANA }])
  expect(noContador()).toMatchObject({ versao: 1, estado: { tipo: 'salvo', por: 'Ana' } })
  expect(aparelho.size).toBe(0)
})

test('o que se escreveu antes de passar o telefone a outra pessoa vai em nome de quem o escreveu', async () => {
  const { formulario, pedidos } = abrir()
  formulario.escrever('contador', { rascunho: contador('Rui') })
  // The answer is still waiting for its pause when Ana leaves, so the name has to be fixed when
  // the text is written, not when it is sent.
  formulario.identificar(null)
  formulario.identificar({ nome: 'Bia', email: 'bia@cliente.example' })
  await vi.runAllTimersAsync()
  expect(pedidos).toMatchObject([{ valor: contador('Rui'), quem: ANA }])
})

test('a área com CPF ou dinheiro fecha-se a quem pega no telefone a seguir, ainda que não haja sinal', () => {
  const [fiscal] = DADOS.setores
  // The second area is a copy of the first under the id `dp`, so only the id can explain the
  // different result.
  const { formulario } = abrir(new Map(), { ...DADOS, setores: [fiscal!, { ...fiscal!, id: 'dp' }] })
  formulario.identificar(null)
  formulario.identificar({ nome: 'Bia', email: 'bia@cliente.example' })
  // Checked without moving the clock: the area is closed locally, without depending on a reply
  // from the server.
  expect(formulario.ler().setores).toMatchObject([
    { id: 'fiscal', precisaCodigo: false },
    { id: 'dp', precisaCodigo: true },
  ])
})

test('sem sinal espera 4, 8, 16 e 30 segundos; a quem pediu demais, um minuto; e nada do que se escreveu se perde', async () => {
  const { formulario, aparelho, pedidos, responder, noContador } = abrir()
  responder.mockRejectedValue(new ErroDaNuvem('unavailable', 'sem rede'))
  formulario.escrever('contador', { rascunho: contador('Rui') })
  // Leaving the field sends the answer without the typing pause, so the first wait of 4 seconds
  // counts from here.
  formulario.sairDoCampo('contador')
  // The wait doubles from 4 to 8 and 16, and then stays at 30 instead of going to 32. Each round
  // stops one millisecond early, then lets the last one pass and expects exactly one more request.
  for (const segundos of [4, 8, 16, 30, 30]) {
    await vi.advanceTimersByTimeAsync(segundos * 1000 - 1)
    const antes = pedidos.length
    expect(noContador().estado).toEqual({
      tipo: 'pendente',
      mensagem: 'Sem conexão. A resposta está guardada neste aparelho e vai sozinha.',
    })
    await vi.advanceTimersByTimeAsync(1)
    expect(pedidos).toHaveLength(antes + 1)
  }
  // Every retry repeats the same `envio`, which identifies them as one sending and not several
  // answers.
  expect(new Set(pedidos.map(({ envio }) => envio)).size).toBe(1)

  responder.mockRejectedValue(new ErroDaNuvem('resource-exhausted', 'Espere um pouco.'))
  formulario.mandarPendentes()
  // One millisecond short of the minute, the answer is still pending and shows the server's own
  // sentence instead of the one about the connection.
  await vi.advanceTimersByTimeAsync(59_999)
  expect(noContador().estado).toEqual({ tipo: 'pendente', mensagem: 'Espere um pouco.' })

  // A página fecha e volta a abrir.
  formulario.parar()
  // The new form receives the Map left by the stopped one, and its server accepts answers again.
  const depois = abrir(aparelho)
  depois.formulario.mandarPendentes()
  await vi.runAllTimersAsync()
  // The identifier was stored with the answer, so even after reopening the page it goes out as the
  // same sending.
  expect(depois.pedidos).toMatchObject([{ valor: contador('Rui'), envio: pedidos[0]!.envio }])
  expect(aparelho.size).toBe(0)
})

test('o que se escreve durante uma gravação vai 50 ms depois dela, sobre a versão que ela deu', async () => {
  const { formulario, aparelho, pedidos, responder } = abrir()
  responder.mockImplementationOnce(async () => {
    // Gives way once, so that the new text is written after the request has left and before its
    // reply arrives.
    await null
    formulario.escrever('contador', { rascunho: contador('Rui Lima') })
    return salva(7)
  })
  formulario.escrever('contador', { rascunho: contador('Rui') })
  formulario.sairDoCampo('contador')
  // At 49 ms only the first request exists; the millisecond that follows brings the second.
  await vi.advanceTimersByTimeAsync(49)
  expect(pedidos).toHaveLength(1)
  // The newer text stays on the device and already moves to version 7. Left on version 0, it would
  // be sent against a version that the server has replaced.
  expect(aparelho.get('contador')).toMatchObject({ rascunho: contador('Rui Lima'), versao: 7 })
  await vi.advanceTimersByTimeAsync(1)
  expect(pedidos[1]).toMatchObject({ valor: contador('Rui Lima'), versao: 7 })
})

test('no conflito fica a do outro, e a própria pode voltar por cima dela', async () => {
  const { formulario, pedidos, responder, noContador } = abrir()
  // What the server holds when it refuses: Bia's answer at version 4. Its time, 13:05 in UTC,
  // appears as 10:05 in the message.
  const atual = {
    valor: contador('Davi'),
    naoSei: false,
    nota: '',
    versao: 4,
    porNome: 'Bia',
    em: '2026-12-01T13:05:00Z',
  }
  responder.mockResolvedValueOnce({ ok: false, motivo: 'conflito', atual })
  formulario.escrever('contador', { rascunho: contador('Rui') })
  await vi.runAllTimersAsync()
  // The other person's text takes the place of the draft, and the local one is kept in
  // `conflito.meu` so that it can be restored.
  expect(noContador()).toMatchObject({
    rascunho: contador('Davi'),
    versao: 4,
    conflito: { texto: 'Bia mudou esta resposta às 10:05. Esta é a versão salva.', meu: { rascunho: contador('Rui') } },
  })
  formulario.trazerDeVolta('contador')
  await vi.runAllTimersAsync()
  // The restored text is sent over version 4, the one the conflict brought, so it counts as a
  // change to Bia's answer.
  expect(pedidos[1]).toMatchObject({ valor: contador('Rui'), versao: 4 })

  // With no current answer the other person has deleted it, so the version goes back to 0 and the
  // next write starts from nothing.
  responder.mockResolvedValueOnce({ ok: false, motivo: 'conflito', atual: null })
  formulario.escrever('contador', { rascunho: contador('Eva') })
  await vi.runAllTimersAsync()
  expect(noContador()).toMatchObject({
    versao: 0,
    conflito: { texto: 'Outra pessoa apagou esta resposta agora há pouco.' },
  })
})

test('duas pessoas na mesma lista: cada uma fica com os seus itens, e só se disputa o que as duas mudaram', async () => {
  // Builds a list from id and name pairs. The order of the keys becomes the order of the items,
  // and the comparisons below depend on it.
  const lista = (itens: Record<string, string>) =>
    ({ forma: 'lista', itens: Object.entries(itens).map(([_id, nome]) => ({ _id, valores: { nome } })) }) as const
  const naEmpresa = (versao: number, itens: Record<string, string>) => {
    const resposta = {
      valor: lista(itens),
      naoSei: false,
      nota: '',
      versao,
      porNome: 'Bia',
      em: '2026-12-01T13:05:00Z',
    }
    return { empresas: resposta }
  }
  const [area] = DADOS.setores
  const comAsEmpresas = {
    ...area!,
    id: 'empresas',
    respostas: naEmpresa(1, { a: 'Alfa', b: 'Beta', c: 'Caio' }),
  } as const
  const { formulario, pedidos, responder } = abrir(new Map(), { ...DADOS, setores: [comAsEmpresas] })
  const conflito = (versao: number, itens: Record<string, string>) =>
    responder.mockResolvedValueOnce({ ok: false, motivo: 'conflito', atual: naEmpresa(versao, itens).empresas })
  // Reads the state again on each call, since it changes between the steps.
  const daqui = () => formulario.ler().perguntas.empresas!

  // Aqui mudou-se a Alfa, saiu a Beta e entrou a Dora; a Bia mudou o Caio e pôs a Eva.
  conflito(2, { a: 'Alfa', b: 'Beta', c: 'Caio Lima', e: 'Eva' })
  // Compared with version 1, this side changed `a`, removed `b` and added `d`; `c` is untouched
  // here, so the other side's change to it can stand.
  formulario.escrever('empresas', { rascunho: lista({ a: 'Alfa Ltda', c: 'Caio', d: 'Dora' }) })
  await vi.runAllTimersAsync()
  // The server's items come first in their order, without the removed `b`, and the one added here
  // goes to the end.
  const juntas = { a: 'Alfa Ltda', c: 'Caio Lima', e: 'Eva', d: 'Dora' }
  // The merged list is sent on its own over version 2; no item was changed on both sides, so
  // nobody has to choose.
  expect(pedidos[1]).toMatchObject({ versao: 2, valor: lista(juntas) })
  expect(daqui()).toMatchObject({ rascunho: lista(juntas), conflito: null, estado: { tipo: 'salvo' } })

  // As duas mudaram a Alfa: vê-se a da Bia; a daqui volta sem levar o que mais ela fez.
  conflito(9, { a: 'Alfa S.A.', c: 'Caio Lima', f: 'Fábio' })
  // The last common version is `juntas`. Here only `a` changed; the server changed `a` as well,
  // removed `e` and `d`, and added `f`.
  formulario.escrever('empresas', { rascunho: lista({ ...juntas, a: 'Alfa ME' }) })
  await vi.runAllTimersAsync()
  // One disputed item is enough for the whole list from the server to be shown, with nothing
  // merged in yet.
  expect(daqui().rascunho).toEqual(lista({ a: 'Alfa S.A.', c: 'Caio Lima', f: 'Fábio' }))
  formulario.trazerDeVolta('empresas')
  await vi.runAllTimersAsync()
  // Only the local change to `a` is applied to the server's list: `f` stays, and `e` and `d` do
  // not come back.
  expect(pedidos.at(-1)).toMatchObject({ versao: 9, valor: lista({ a: 'Alfa ME', c: 'Caio Lima', f: 'Fábio' }) })
})

test('apagar o que nunca se salvou não manda nada; dizer que não sabe, sim', async () => {
  const { formulario, pedidos, noContador } = abrir()
  // A single space counts as an empty answer, and with nothing saved there is nothing to delete on
  // the server.
  formulario.escrever('contador', { rascunho: contador(' ') })
  await vi.runAllTimersAsync()
  expect(pedidos).toEqual([])
  expect(noContador().estado).toEqual({ tipo: 'salvo' })
  formulario.escrever('contador', { naoSei: true })
  await vi.runAllTimersAsync()
  // "Não sei" is an answer in itself, so it is sent even though the value is null.
  expect(pedidos).toMatchObject([{ valor: null, naoSei: true }])
})

test('apagar o que pode ter chegado sem a página saber manda apagar', async () => {
  const { formulario, pedidos, responder } = abrir()
  // After a timeout the server may have recorded the answer even though the page received no
  // confirmation.
  responder.mockRejectedValueOnce(new ErroDaNuvem('deadline-exceeded', ''))
  formulario.escrever('contador', { rascunho: contador('Rui') })
  // Long enough for the typing pause to end and the first attempt to fail, but shorter than the 4
  // seconds before a retry.
  await vi.advanceTimersByTimeAsync(1_000)
  formulario.escrever('contador', { rascunho: contador('') })
  await vi.runAllTimersAsync()
  // The version here is still 0, as in the previous test, but a request has already left, so
  // emptying the field has to send null.
  expect(pedidos.map(({ valor }) => valor)).toEqual([contador('Rui'), null])
})

test('o erro só se diz a quem saiu do campo, e a área não termina com ele', async () => {
  const { formulario, aparelho, pedidos, noContador } = abrir()
  // An e-mail cut off halfway: invalid now, but perhaps only because the person is still typing.
  const torto = { forma: 'unica', valores: { email: 'rui@' } } as const
  formulario.escrever('contador', { rascunho: torto })
  await vi.runAllTimersAsync()
  // Even with every timer run, the form neither sends the answer nor shows the error until the
  // person leaves the field.
  expect(noContador()).toMatchObject({ estado: { tipo: 'digitando' }, erros: [] })
  // Receives a copy of the Map, so what the reopened form does cannot affect the first one.
  const reaberta = abrir(new Map(aparelho))
  reaberta.formulario.mandarPendentes()
  // After reopening nobody is in the field, so the error appears without any exit from it.
  expect(reaberta.noContador()).toMatchObject({ estado: { tipo: 'invalido' }, erros: [{ campo: 'email' }] })
  formulario.sairDoCampo('contador')
  await vi.runAllTimersAsync()
  expect(noContador()).toMatchObject({ estado: { tipo: 'invalido' }, erros: [{ campo: 'email' }] })
  // An invalid answer counts as missing, and its question id is returned so that the page can lead
  // the person to it.
  expect(await formulario.concluirArea('fiscal')).toMatchObject({ faltam: ['contador'] })
  expect(pedidos).toEqual([])
})

// The last column is how many answers remain on the device. One refused for lack of the code is
// kept, as it can still go after the confirmation; one refused because the area was already
// checked is dropped.
test.each([
  ['codigo', 'Confirme o seu e-mail para continuar.', { precisaCodigo: true }, 1],
  ['conferido', 'Este setor já foi conferido.', { progresso: { estado: 'azul' } }, 0],
] as const)('recusada por "%s", diz o que fazer', async (motivo, mensagem, area, noAparelho) => {
  const { formulario, aparelho, responder, noContador } = abrir()
  responder.mockResolvedValueOnce({ ok: false, motivo })
  formulario.escrever('contador', { rascunho: contador('Rui') })
  await vi.runAllTimersAsync()
  expect(noContador().estado).toEqual({ tipo: 'erro', mensagem })
  expect(formulario.ler().setores[0]).toMatchObject(area)
  expect(aparelho.size).toBe(noAparelho)
})

test('o link que morre com a página aberta para tudo, e a resposta continua no aparelho', async () => {
  const { formulario, aparelho, responder, pedidos } = abrir()
  // Rejects every time, so a form that kept retrying would add more requests to the count below.
  responder.mockRejectedValue(new ErroDaNuvem('not-found', 'Este link já não vale.'))
  formulario.escrever('contador', { rascunho: contador('Rui') })
  await vi.runAllTimersAsync()
  expect(formulario.ler().erro).toBe('Este link já não vale.')
  // Unlike a lost connection, this error is final: one request and no retry.
  expect(pedidos).toHaveLength(1)
  // The text is kept even though it can no longer be sent through this link.
  expect(aparelho.size).toBe(1)
})
