/*
 * Puts the channel under load and checks that the server neither reads nor stores much more than a
 * page takes in. The first group fills a database with a 30 MB list, once for each kind of
 * database, and watches a paused reader. The remaining tests share a second server and cover
 * clients that flood it, clients not fully admitted, and refusals that must come before the
 * database is touched. Pausing the client's socket is the main tool: it stands for a page that
 * does not read.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { ConsultaCrua } from '../../comum/consulta'
import type { Escrita } from '../../comum/escrita'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import { abrirPostgresDeTeste, type PostgresDeTeste } from '../armazem/postgresDeTeste'
import { abrirServidorDeTeste, abrirServidorDosTestes, type ServidorDeTeste } from '../paraTestes'
import { FioDeTeste } from './fioDeTeste'

const PONTOS = 'orgs/alfa/pontos'

async function ligar({ endereco }: ServidorDeTeste, sessao: Promise<{ token: string }>): Promise<FioDeTeste> {
  const fio = await FioDeTeste.ligar(endereco, (await sessao).token)
  // Tied to the running test, so this helper can only be called inside one.
  onTestFinished(() => fio.fechar())
  return fio
}

afterEach(() => {
  vi.restoreAllMocks()
})

describe.each(['SQLite', 'PostgreSQL'])('uma lista de 30 MB em %s', nome => {
  // 1,500 records of 20,000 characters each make the 30 MB.
  const QUANTAS = 1_500
  const dados = mkdtempSync(join(tmpdir(), 'carga-'))
  let postgres: PostgresDeTeste | undefined
  let servidor: ServidorDeTeste
  const batida = (postoId: string) => ({ postoId, data: '2026-11-02', recheio: 'x'.repeat(20_000) })

  beforeAll(async () => {
    if (nome === 'PostgreSQL') postgres = await abrirPostgresDeTeste()
    // For SQLite `postgres` stays undefined, so no database address is given and the server uses
    // the data folder.
    servidor = await abrirServidorDeTeste({ memoria: false, dados, databaseUrl: await postgres?.novoBanco() })
    const lote = servidor.banco.semGatilhos().lote()
    for (let n = 0; n < QUANTAS; n++) lote.gravar(`${PONTOS}/b${n}`, batida('meu'))
    // RH may see only the place `meu`, which makes it the reader with partial access in the tests
    // below.
    lote.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { permissoes: { postosPermitidos: ['meu'] } })
    await servidor.banco.semGatilhos().escrever(lote)
  })
  afterAll(async () => {
    await servidor.fechar()
    await postgres?.parar()
    rmSync(dados, { recursive: true })
  })

  test('só é lida do banco à medida que a página a recebe', async () => {
    const fio = await ligar(servidor, servidor.entrar('Admin'))
    // The original is taken before the spy replaces it, since the replacement calls it for the
    // real data.
    const { fatias } = servidor.armazem
    let lidas = 0
    let largou = false
    vi.spyOn(servidor.armazem, 'fatias').mockImplementation(async function* (...pedido) {
      try {
        for await (const fatia of fatias(...pedido)) {
          lidas += fatia.docs.length
          yield fatia
        }
      } finally {
        // Reached also when the consumer abandons the generator halfway, which is how the test
        // learns that the server gave up reading.
        largou = true
      }
    })
    // Paused before asking, so no part of the answer is taken in by the page.
    fio.soquete.pause()
    fio.enviar({ t: 'ler', n: 1, consulta: { colecao: PONTOS, filtros: [], ordem: [['recheio', 'asc']] } })
    await expect.poll(() => lidas).toBeGreaterThan(0)
    // Half a second in which a server that ignored the slow page would have gone on reading.
    await esperar(500)
    fio.fechar()
    await expect.poll(() => largou).toBe(true)
    // Fewer than 750 of the 1,500 records may have left the database for a page that read nothing.
    expect(lidas).toBeLessThan(QUANTAS / 2)
  })

  test.each<[string, Partial<ConsultaCrua>]>([
    ['sem', {}],
    ['com', { limite: 5_000 }],
  ])('quem só vê alguns recebe-a uma vez, e depois só o que mudou no que vê: %s limite', async (caso, busca) => {
    const { banco } = servidor
    const [sai, morre, entra, alheia] = ['sai', 'morre', 'entra', 'alheia'].map(id => `${PONTOS}/${id}-${caso}`)
    await banco.escrever(banco.lote().gravar(sai!, batida('meu')).gravar(morre!, batida('meu')))
    const fio = await ligar(servidor, servidor.entrar('RH'))
    // Stops at the first message of the answer, so the changes below are written while the rest of
    // the list is still on its way.
    fio.soquete.once('message', () => fio.soquete.pause())
    const ouvida = fio.ouvir({ colecao: PONTOS, filtros: [['postoId', 'in', ['meu']]], ...busca })
    await fio.esperar(m => m.t === 'retrato')
    const lote = banco.lote().gravar(entra!, batida('meu')).gravar(alheia!, batida('outro'))
    // Four cases in one commit: `entra` appears, `alheia` was never visible, `sai` moves to
    // another place and `morre` is deleted.
    const { seqs } = await banco.escrever(lote.atualizar(sai!, { postoId: 'outro' }).apagar(morre!))
    fio.soquete.resume()
    const vistas = await ouvida
    await fio.pedir({ t: 'alcancar', ambiente: 'alfa', seq: seqs.alfa! })

    const respostas = fio.recebidas.filter(m => m.t === 'retrato').filter(m => m.fim)
    // One whole answer and then one difference: changes made during the sending must not restart
    // the list.
    expect(respostas.map(({ inteira }) => inteira)).toEqual([true, false])
    expect(respostas[1]!.sairam.sort()).toEqual([`morre-${caso}`, `sai-${caso}`])
    // The list also holds the 1,500 initial records and may hold those of the other case; the
    // suffix picks out only this one.
    expect([...vistas.keys()].filter(id => id.endsWith(caso))).toEqual([`entra-${caso}`])
  })
})

const servidor = await abrirServidorDosTestes()

async function ligarSemEntrar(): Promise<WebSocket> {
  // Replacing `http` with `ws` also turns an `https` address into `wss`.
  const soquete = new WebSocket(servidor.endereco.replace('http', 'ws') + ROTA_DO_CANAL)
  onTestFinished(() => soquete.terminate())
  await once(soquete, 'open')
  return soquete
}

test.each<[string, (soquete: WebSocket) => void]>([
  ['mensagens', soquete => soquete.send('x')],
  ['sinais', soquete => soquete.ping('x'.repeat(125))],
])('quem manda %s e não lê as respostas deixa de ser lido', async (_, mandar) => {
  const { soquete } = await ligar(servidor, servidor.entrar('Admin'))
  soquete.pause()
  // Client and server run in the same process, so the spy on the prototype sees the server's side
  // as well. It is set after the client's own pause, which therefore does not count.
  const pausas = vi.spyOn(WebSocket.prototype, 'pause')
  const noServidor = () => (pausas.mock.contexts as WebSocket[]).at(-1)
  const parouDeLer = () => noServidor()?.isPaused && noServidor()!.bufferedAmount > 0
  // At most 150 × 2,000 = 300,000 messages, ending as soon as the server has paused with replies
  // still unsent. The short wait lets the server work between bursts.
  for (let rajada = 0; rajada < 150 && !parouDeLer(); rajada++) {
    for (let i = 0; i < 2_000; i++) mandar(soquete)
    await esperar(5)
  }
  expect(parouDeLer()).toBe(true)
  // Stopping to read is not enough: the unsent replies must also stay under 5 MB.
  expect(noServidor()!.bufferedAmount).toBeLessThan(5_000_000)
})

test('quem não entrou, ou não é de ambiente nenhum, não manda mais do que um token', async () => {
  const anonimo = await ligar(servidor, servidor.contas.entrarAnonimo('teste'))
  for (const soquete of [await ligarSemEntrar(), anonimo.soquete]) {
    // Far longer than a token. Both a socket that never signed in and an anonymous account without
    // an environment must be cut off for it.
    soquete.send('['.repeat(100_000))
    await once(soquete, 'close')
  }
})

/**
 * The data is empty, so the refusals below come from the path, the account or the number of
 * writes, not from field contents.
 */
const mesclar = (caminho: string): Escrita => ({ op: 'mesclar', caminho, dados: {} })

test.each<[string, 'Admin' | null, Escrita[], string]>([
  ['a conta sem ambiente', null, [mesclar('uso_dados/x')], 'permission-denied'],
  ['a coleção sem regra', 'Admin', [mesclar('orgs/alfa/qualquer/x')], 'permission-denied'],
  ['o mesmo registro muitas vezes', 'Admin', Array(21).fill(mesclar('orgs/alfa/grupos/x')), 'invalid-argument'],
])('%s é recusa que não vai ao banco', async (_, papel, escritas, code) => {
  const fio = await ligar(servidor, papel ? servidor.entrar(papel) : servidor.contas.entrarAnonimo('teste'))
  // Set only once signed in, so it sees just what the refused write would do.
  const gravar = vi.spyOn(servidor.armazem, 'gravar')
  await expect(fio.gravar(...escritas)).rejects.toMatchObject({ code })
  expect(gravar).not.toHaveBeenCalled()
})
