/*
 * Measures how long someone in environment beta waits for a small count while connections in alfa
 * make the same server process do heavy work. The suite runs once per database: beforeAll loads
 * alfa with large documents and leaves one beta connection, doutra, open for all tests. Each test
 * opens its loading connections with ligar, sends requests through pedir and hands that promise to
 * maiorEsperaEnquanto, which keeps counting on doutra until the load ends. The longest single wait
 * must stay below MAIOR_ESPERA_MS.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { WebSocket } from 'ws'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import { processadorDaLinha } from '../../../ferramentas/base/processadorDaLinha'
import type { ConsultaCrua, Filtro } from '../../comum/consulta'
import type { DoCliente } from '../../comum/protocolo'
import { abrirPostgresDeTeste, type PostgresDeTeste } from '../armazem/postgresDeTeste'
import { abrirServidorDeTeste, type PapelDeTeste, SENHA_DE_TESTE, type ServidorDeTeste } from '../paraTestes'
import { FioDeTeste } from './fioDeTeste'

/**
 * O processador que quem é de outra empresa espera, no máximo, enquanto alguém pergunta isto. Cabe nele
 * a limpeza da memória.
 */
const MAIOR_ESPERA_MS = 1_500

const VOLTAS = 'orgs/alfa/rondas_execucoes'
/**
 * Position n lies n / 100,000 of a degree from the start: n = 0 gives latitude -23.5 and n = 999
 * gives -23.50999, so no two positions in a trail are equal.
 */
const trilhaDe = (posicoes: number) =>
  Array.from({ length: posicoes }, (_, n) => ({ lat: -23.5 - n / 1e5, lng: -46.6, em: n, precisaoM: 9 }))
const MAPA = Object.fromEntries(Array.from({ length: 5_000 }, (_, n) => [`n${n}`, n]))
/**
 * A field path of 50,000 parts, 99,999 characters long with its dots.
 */
const COMPRIDO = Array(50_000).fill('a').join('.')

/**
 * Every loaded volta has clienteId 'cliente-1', so this first filter excludes none of the 227 and
 * the extra filters decide how much work each document costs.
 */
const voltas = (...filtros: Filtro[]): ConsultaCrua => ({
  colecao: VOLTAS,
  filtros: [['clienteId', '==', 'cliente-1'], ...filtros],
  ordem: [],
})
/**
 * Repeats one filter. 29 copies plus the clienteId filter of voltas make 30, the same total as the
 * postos case, which passes 30 directly.
 */
const vezes = (quantas: number, filtro: Filtro): Filtro[] => Array(quantas).fill(filtro)

/** Recebe sem ler: o que se mede é o servidor, que está neste processo. */
function pedir(soquete: WebSocket, pedidos: readonly DoCliente[]): Promise<void> {
  return new Promise(seguir => {
    // Counts down once per finished answer, not per message, since an answer may come in several
    // parts.
    let faltam = pedidos.length
    const receber = (dados: Buffer) => {
      // Only the first 1,000 bytes are decoded, because the server writes "fim" ahead of the
      // documents. In latin1 each byte is one character, so the cut cannot split one. The
      // countdown runs only when the pattern matches, and an error counts as an answer, so a
      // refused request does not leave the promise hanging.
      if (!/"fim":true|"t":"(?:erro|alcancou)"/.test(dados.toString('latin1', 0, 1_000)) || --faltam) return
      soquete.off('message', receber)
      seguir()
    }
    soquete.on('message', receber)
    for (const pedido of pedidos) soquete.send(JSON.stringify(pedido))
  })
}

describe.each(['SQLite', 'PostgreSQL'])('em %s', nome => {
  const dados = mkdtempSync(join(tmpdir(), 'espera-'))
  let postgres: PostgresDeTeste | undefined
  let servidor: ServidorDeTeste
  let doutra: FioDeTeste

  beforeAll(async () => {
    if (nome === 'PostgreSQL') postgres = await abrirPostgresDeTeste()
    // On SQLite postgres stays undefined, and so does databaseUrl.
    servidor = await abrirServidorDeTeste({ memoria: false, dados, databaseUrl: await postgres?.novoBanco() })
    const admin = { nome: 'Bia', email: 'bia@beta.example', senha: SENHA_DE_TESTE }
    await criarAmbiente(servidor, { id: 'beta', nome: 'Beta' }, admin)
    const lote = servidor.banco.semGatilhos().lote()
    // v0 gets 1,000 positions and v1 to v226 get 300 each, 68,800 in all.
    for (let n = 0; n < 227; n++)
      lote.gravar(`${VOLTAS}/v${n}`, { clienteId: 'cliente-1', data: '2026-12-01', trilha: trilhaDe(n ? 300 : 1_000) })
    for (let n = 0; n < 41; n++) lote.gravar(`orgs/alfa/postos/p${n}`, { nome: `Posto ${n}`, status: 'Ativo' })
    await servidor.banco.semGatilhos().escrever(lote)
    const { token } = await servidor.contas.entrar(admin.email, SENHA_DE_TESTE, 'teste')
    doutra = await FioDeTeste.ligar(servidor.endereco, token)
  })
  afterAll(async () => {
    doutra.fechar()
    await servidor.fechar()
    await postgres?.parar()
    rmSync(dados, { recursive: true })
  })

  async function ligar(papel: PapelDeTeste): Promise<WebSocket> {
    const fio = await FioDeTeste.ligar(servidor.endereco, (await servidor.entrar(papel)).token)
    onTestFinished(() => fio.fechar())
    // Drops the listener that parses each message into JSON, work that would otherwise run in the
    // process being measured. From here on the esperar and pedir of this FioDeTeste see nothing
    // new; only the raw socket is of use.
    fio.soquete.removeAllListeners('message')
    return fio.soquete
  }

  // Sends one count at a time, so each difference is the wait of a single request. The do loop
  // takes at least one measurement even if the load ends at once. The flag is set in finally, so a
  // failed load also stops the loop, and awaiting feito then rethrows its error.
  async function maiorEsperaEnquanto(fazem: Promise<unknown>): Promise<number> {
    let acabou = false
    const feito = fazem.finally(() => {
      acabou = true
    })
    let maior = 0
    do {
      const desde = processadorDaLinha()
      await doutra.pedir({ t: 'contar', consulta: { colecao: 'orgs/beta/grupos', filtros: [], ordem: [] } })
      maior = Math.max(maior, processadorDaLinha() - desde)
    } while (!acabou)
    await feito
    return maior
  }

  test.each<[string, PapelDeTeste, ConsultaCrua]>([
    ['a trilha comparada com um mapa', 'Cliente', voltas(['trilha', 'array-contains', MAPA])],
    ['campos de milhares de partes', 'Cliente', voltas(...vezes(29, [COMPRIDO, '==', null]))],
    [
      'campos de milhares de partes',
      'Colaborador',
      { colecao: 'orgs/alfa/postos', filtros: vezes(30, [COMPRIDO, '==', null]), ordem: [] },
    ],
    ['a trilha procurada em muitas listas', 'Cliente', voltas(...vezes(29, ['trilha', 'not-in', ['x']]))],
  ])('%s (%s)', async (_, papel, consulta) => {
    const soquete = await ligar(papel)
    expect(await maiorEsperaEnquanto(pedir(soquete, [{ t: 'ler', n: 1, consulta }]))).toBeLessThan(MAIOR_ESPERA_MS)
  })

  test('a mesma lista, pedida muitas vezes em muitas ligações', async () => {
    // Ten connections with four reads each make 40 answers. Four is also the number Conexao
    // prepares at a time, so no read has to queue behind another of its own connection.
    const soquetes = await Promise.all(Array.from({ length: 10 }, () => ligar('Cliente')))
    const pedidos = [1, 2, 3, 4].map(n => ({ t: 'ler' as const, n, consulta: voltas() }))
    const espera = await maiorEsperaEnquanto(Promise.all(soquetes.map(soquete => pedir(soquete, pedidos))))
    expect(espera).toBeLessThan(MAIOR_ESPERA_MS)
  })

  // With limite, a change makes Conexao run each query again; without it, the changed document is
  // passed on to each listener.
  test.each([
    ['todas as respostas', 1_900, {}],
    ['só a primeira', 700, { limite: 1 }],
  ])('o guarda anda, e centenas de consultas acompanham a volta dele: %s', async (_, quantas, busca) => {
    const soquete = await ligar('Cliente')
    // Every listener asks for v0, the document with the longest trail, so a single write concerns
    // all of them.
    const consulta = { ...voltas(['$id', '==', 'v0']), ...busca }
    const escutas = Array.from({ length: quantas }, (_, n) => ({ t: 'ouvir' as const, n, consulta }))
    const aoAbrir = await maiorEsperaEnquanto(pedir(soquete, escutas))
    const andar = async () => {
      const { seqs } = await servidor.banco.escrever(
        servidor.banco.lote().atualizar<string>(`${VOLTAS}/v0`, { ultimaPosicao: crypto.randomUUID() }),
      )
      // The 'alcancou' reply ends this wait, as 'mudou' messages do not match the pattern in
      // pedir. The number 5,000 stays clear of the listeners, which go up to 1,899.
      await pedir(soquete, [{ t: 'alcancar', n: 5_000, ambiente: 'alfa', seq: seqs.alfa! }])
    }
    expect(Math.max(aoAbrir, await maiorEsperaEnquanto(andar()))).toBeLessThan(MAIOR_ESPERA_MS)
  })
})
