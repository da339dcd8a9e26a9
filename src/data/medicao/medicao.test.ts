/*
 * Follows usage from counting to storage: medirConsulta turns snapshots into read counts, the
 * counters add them to one batch shared by the module, tomarLote takes that batch out, and
 * enviarLote passes it to the gravar given to ligarMedicao. The batch and that link outlive a
 * test, so hooks empty the first and reset the second. The server tests then read uso_dados from
 * the store to see what arrived.
 */
import {
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  limitar,
  novoLote as novaGravacao,
  somar,
} from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo, entrarNoTeste, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { RetratoDaConsulta, RetratoDoDocumento } from '@nuvem/cliente/referencias'
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { ligarAmbiente } from '@/sessao/ambiente'
import { hoje } from '../calendario/fuso'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import { enviarLote, ligarMedicao, type QuemUsa } from './envio'
import { gravarSomando, iniciarMedicao } from './iniciar'
import { contarChamada, contarGravacoes, contarLeituras, corpoDoLote, loteVazio, novoLote, tomarLote } from './lote'
import { JANELA_DE_REESCUTA_MS, medirConsulta } from './medidor'

const RECUSADO = { code: 'permission-denied' }

beforeEach(() => {
  ligarAmbiente(AMBIENTE_DE_TESTE)
  // Taking the batch and dropping it discards what an earlier test left counted.
  tomarLote()
})

describe('o que cada retrato custa', () => {
  let vez = 0
  // The growing limit becomes part of the key built by chaveDoAlvo, so each call is a new question
  // and the reopening window of an earlier one cannot make it free.
  const novaConsulta = () => consulta(colecaoDoAmbiente('grupos'), limitar(++vez))
  const doc = (id: string) => ({ id, exists: () => true, data: () => ({ nome: id }), ref: docDoAmbiente('grupos', id) })
  const retrato = (ids: string[], mudancas: string[] = [], daCopia = false) =>
    ({
      docs: ids.map(doc),
      size: ids.length,
      daCopia,
      mudancas: () => mudancas.map(tipo => ({ tipo, doc: doc(tipo) })),
    }) as unknown as RetratoDaConsulta

  test('a resposta vazia custa uma leitura; depois dela, só o que entrou ou mudou', () => {
    const { contar } = medirConsulta(novaConsulta())
    // The empty first snapshot counts max(1, 0) = 1. The second lists five changes, two of them
    // removals, and counts 3. The third comes from the local copy and counts 0, so the batch holds
    // 1 + 3 = 4.
    expect(contar(retrato([]))).toBe(1)
    expect(contar(retrato(['a', 'b', 'c'], ['added', 'added', 'modified', 'removed', 'removed']))).toBe(3)
    expect(contar(retrato(['a'], ['added'], true))).toBe(0)
    expect(tomarLote()).toMatchObject({ leituras: 4, colecoes: { grupos: { l: 4 } } })
  })

  test('reabrir logo depois de fechar não custa de novo; mais tarde, custa', () => {
    const alvo = novaConsulta()
    // The window is 300,000 ms. Closing at 1,900,000 renews the moment, so reopening at 2,199,999
    // is 299,999 later and free, but it also records that moment. At 2,499,999 the difference is
    // exactly 300,000, no longer below the window, and both documents count again.
    let agora = 1_000_000
    const abrir = () => medirConsulta(alvo, () => agora)
    const primeiro = abrir()
    expect(primeiro.contar(retrato(['a', 'b']))).toBe(2)
    agora += JANELA_DE_REESCUTA_MS * 3
    primeiro.desligou()
    agora += JANELA_DE_REESCUTA_MS - 1
    expect(abrir().contar(retrato(['a', 'b']))).toBe(0)
    agora += JANELA_DE_REESCUTA_MS
    expect(abrir().contar(retrato(['a', 'b']))).toBe(2)
  })

  test('um documento com escrita daqui ainda pendente não custa', () => {
    const { contar } = medirConsulta(docDoAmbiente('grupos', 'x'))
    const visto = (temPendencias: boolean) =>
      ({ ...doc('x'), temPendencias, daCopia: false }) as unknown as RetratoDoDocumento
    // One meter sees the three in order: the first counts as an opening, the second has a pending
    // write, and the third counts as a change.
    expect([visto(false), visto(true), visto(false)].map(contar)).toEqual([1, 0, 1])
  })

  test('o que não se consegue contar não chega à tela', () => {
    const aviso = vi.spyOn(console, 'warn').mockImplementation(() => {})
    // The empty object has no exists(), so the size estimate throws before contarLeituras is
    // called: contar warns, answers 0 and leaves the batch untouched.
    const ilegivel = { ...retrato(['a']), docs: [{}] } as unknown as RetratoDaConsulta
    expect(medirConsulta(novaConsulta()).contar(ilegivel)).toBe(0)
    expect(aviso).toHaveBeenCalledWith('[medição] snapshot não contado', expect.anything())
    aviso.mockRestore()
  })
})

test('o envio leva só o que contou', () => {
  // Totals that are zero stay out of the body, while envios is 1 even for an empty batch.
  expect(corpoDoLote(novoLote('2024-03-31'))).toEqual({ envios: 1 })
  contarLeituras(2, 'postos', 90)
  contarChamada('geocodificar', 120)
  const lote = tomarLote()
  const totais = { leituras: 2, bytes: 90, chamadas: 1, chamadasMs: 120, envios: 1 }
  // With false the body keeps only the totals; by default the breakdown by screen, collection and
  // function goes too.
  expect(corpoDoLote(lote, false)).toEqual(totais)
  expect(corpoDoLote(lote)).toEqual({
    ...totais,
    telas: { inicio: { l: 2, b: 90, c: 1 } },
    colecoes: { postos: { l: 2, b: 90 } },
    funcoes: { geocodificar: { n: 1, ms: 120 } },
  })
})

describe('no servidor', () => {
  let servidor: ServidorDeTeste
  let pagina: PaginaDeTeste
  let quem: QuemUsa

  beforeAll(async () => {
    servidor = await abrirServidorDeTeste()
    pagina = await entrarComo(servidor, 'Operacional')
  })
  beforeEach(() => {
    // Rebuilt for each test because some change it in place; usuario reads the variable when
    // called, so such a change needs no new link.
    quem = {
      uid: 'u',
      email: null,
      orgId: AMBIENTE_DE_TESTE,
      anonimo: false,
      aparelho: false,
      portal: false,
      equipe: false,
    }
    ligarMedicao({ gravar: gravarSomando, usuario: () => quem })
  })
  afterEach(() => ligarMedicao(null))
  afterAll(async () => {
    await pagina.fechar()
    await servidor.fechar()
  })

  const enviar = async () => {
    contarLeituras(3, 'postos', 10)
    contarGravacoes(1)
    await enviarLote(tomarLote(), 'intervalo')
  }
  const guardado = async () => {
    const { docs } = await servidor.armazem.consultar({ colecao: 'uso_dados', filtros: [], ordem: [] })
    return docs.map(d => JSON.parse(d.texto))
  }

  test('cada envio soma ao documento do dia, também de várias abas ao mesmo tempo', async () => {
    // Each call counts and takes its own batch before its first wait, so the three do not mix. The
    // single document must hold 3 × 3 reads, 3 × 1 writes and 3 × 10 bytes.
    await Promise.all([enviar(), enviar(), enviar()])
    expect(await guardado()).toEqual([
      {
        orgId: AMBIENTE_DE_TESTE,
        dia: hoje(),
        mes: hoje().slice(0, 7),
        shard: expect.any(Number),
        leituras: 9,
        gravacoes: 3,
        bytes: 30,
        envios: 3,
        telas: { inicio: { l: 9, g: 3, b: 30 } },
        colecoes: { postos: { l: 9, b: 30 } },
      },
    ])
  })

  test('o que a página grava conta-se sem que ninguém o diga, e o envio do que se contou não', async () => {
    const { banco } = await entrarNoTeste(servidor)
    // Puts the shared page's client back in use for the tests that follow.
    onTestFinished(() => usarNuvem(pagina.nuvem))
    // Bare event targets and an idle observer let iniciarMedicao run outside a browser. Fake
    // timers cover only its start, so a timer it sets there does not fire once the real clock is
    // back.
    for (const alvo of ['window', 'document']) vi.stubGlobal(alvo, new EventTarget())
    vi.stubGlobal(
      'PerformanceObserver',
      class {
        observe() {}
      },
    )
    vi.useFakeTimers()
    iniciarMedicao()
    vi.useRealTimers()
    vi.unstubAllGlobals()
    const doTeste = (id: string) => docDoAmbiente('grupos', id)
    await novaGravacao(banco).gravar(doTeste('a'), {}).gravar(doTeste('b'), {}).apagar(doTeste('c')).confirmar()
    const lote = tomarLote()
    // The totals keep writes and deletions apart, but the screen adds them: 2 + 1 = 3.
    expect(lote).toMatchObject({ gravacoes: 2, exclusoes: 1, telas: { inicio: { g: 3 } } })
    ligarMedicao({ gravar: gravarSomando, usuario: () => quem })
    await enviarLote(lote, 'intervalo')
    // Sending is a write as well; if it were counted, each send would give the next one something
    // to send.
    expect(loteVazio(tomarLote())).toBe(true)
  })

  test('o uso do portal não se envia; sem saber quem é, o lote espera', async () => {
    const antes = await guardado()
    quem.portal = true
    await enviar()
    // The portal batch is dropped, not put back to wait.
    expect(tomarLote().leituras).toBe(0)

    const aviso = vi.spyOn(console, 'warn').mockImplementation(() => {})
    ligarMedicao({
      gravar: gravarSomando,
      usuario: () => {
        throw new Error('lendo')
      },
    })
    await enviar()
    // When usuario throws, the batch returns to the shared count with its breakdown intact.
    expect(tomarLote()).toMatchObject({ leituras: 3, gravacoes: 1, telas: { inicio: { l: 3 } } })
    expect(await guardado()).toEqual(antes)
    aviso.mockRestore()
  })

  test('sem sinal o que se contou espera, e não passa por registro que a pessoa tem por enviar', () => {
    vi.stubGlobal('navigator', { onLine: false })
    onTestFinished(() => void vi.unstubAllGlobals())
    // Not awaited: the checks run in the same turn, so the batch must be back before any wait
    // ends.
    void enviar()
    expect(pagina.nuvem.quantasEsperam).toBe(0)
    expect(tomarLote()).toMatchObject({ leituras: 3 })
  })

  test('ninguém desconta do uso já contado, nem o apaga', async () => {
    await enviar()
    const antes = await guardado()
    const [{ orgId, dia, shard }] = antes
    const lote = documentoPorCaminho(pagina.banco, `uso_dados/${orgId}_${dia}_${shard}`)
    // A lower total, a negative increment and a rewritten breakdown are tried with merge, so the
    // other fields are not what causes the refusal.
    for (const dados of [{ leituras: -999_999_999 }, { leituras: somar(-1) }, { telas: { inicio: { l: 0 } } }])
      await expect(gravarDocumento(lote, { orgId, ...dados }, { merge: true })).rejects.toMatchObject(RECUSADO)
    // Without merge this would replace the whole document and wipe its counts.
    await expect(gravarDocumento(lote, { orgId })).rejects.toMatchObject(RECUSADO)
    const novo = documentoPorCaminho(pagina.banco, `uso_dados/${orgId}_${dia}_novo`)
    await expect(gravarDocumento(novo, { orgId, leituras: -1 })).rejects.toMatchObject(RECUSADO)
    expect(await guardado()).toEqual(antes)
  })

  test('ninguém soma ao uso de outro ambiente', async () => {
    const aviso = vi.spyOn(console, 'warn').mockImplementation(() => {})
    // Only the batch names the other environment; the signed-in page stays in its own. Nothing is
    // stored and the failure ends as one warning.
    quem.orgId = 'outro'
    await enviar()
    expect((await guardado()).map(d => d.orgId)).toEqual([AMBIENTE_DE_TESTE])
    expect(aviso).toHaveBeenCalledOnce()
    aviso.mockRestore()
  })
})
