/*
 * Compares the server with a ruler made by hand, a plain SQLite table and a socket that echoes,
 * and checks separately what idle listeners add to a write. `medir` seeds two environments with
 * the same records, then measures the first snapshot of a whole collection, the arrival of a
 * change at another page, and a write with 1,000 listeners around. Results are ratios, so both
 * sides of each comparison run on the same machine and in the same run. The pages are real
 * clients, connected through `abrirPagina`.
 */
import { EventEmitter, once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate as proximaVolta } from 'node:timers/promises'
import { AQUECIMENTO, comparar, type Medir } from '@ferramentas/medidas/medida'
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  lerDocumento,
  onde,
  ouvir,
} from '@nuvem/cliente/banco'
import { criarNuvem, guardadorNaMemoria, type Nuvem } from '@nuvem/cliente/nuvem'
import type { Consulta, RetratoDaConsulta } from '@nuvem/cliente/referencias'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Servidor } from '@nuvem/servidor/servidor'
import { DatabaseSync } from '@photostructure/sqlite'
import { WebSocket, WebSocketServer } from 'ws'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'
import { abrirServidor } from '@/servidor'
import { criarAmbiente, criarPessoa } from '@/sessao/servidor/ambientes'

const CHEIO = 'cheio'
const VAZIO = 'vazio'
const FICHAS = 5_000
const SENHA = 'senha das medidas'
/** A que mais custa gravar: tem índices, cópia, histórico e herdeiros. */
const COLECAO = 'funcionarios'

type Documento = [id: string, texto: string]
type Referencia = Awaited<ReturnType<typeof abrirReferencia>>

async function fichas(): Promise<Documento[]> {
  const pessoas = [...(await gerarDemonstracao('2024-03-01')).values()].flat().filter(d => d.colecao === 'funcionarios')
  // The demonstration people are repeated until there are 5,000 records: with 200 people,
  // `pessoa-200` would carry the data of `pessoa-0` again. Only the id is unique.
  return Array.from({ length: FICHAS }, (_, i) => [`pessoa-${i}`, JSON.stringify(pessoas[i % pessoas.length]!.dados)])
}

/** O mesmo trabalho feito à mão: uma tabela simples e um soquete que só repassa. */
async function abrirReferencia(pasta: string, documentos: readonly Documento[]) {
  const banco = new DatabaseSync(join(pasta, 'regua.sqlite'))
  // The page size comes before WAL, because SQLite does not change it once the database is in that
  // mode. With `FULL`, each commit waits for the disk.
  banco.exec('PRAGMA page_size = 8192; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL')
  // The `BEGIN` at the end puts the whole load in one transaction, up to the `COMMIT` below. After
  // that, each `gravar.run` is a transaction of its own.
  banco.exec('CREATE TABLE fichas (id TEXT PRIMARY KEY, texto TEXT NOT NULL) WITHOUT ROWID; BEGIN')
  const gravar = banco.prepare('INSERT OR REPLACE INTO fichas VALUES (?, ?)')
  for (const [id, texto] of documentos) gravar.run(id, texto)
  banco.exec('COMMIT')
  const tudo = banco.prepare('SELECT id, texto FROM fichas')

  // Port 0 lets the system choose a free one, which is read back from `servico.address()` when the
  // client connects.
  const servico = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false })
  await once(servico, 'listening')
  servico.on('connection', fio =>
    fio.on('message', pedido => {
      // The word `tudo` asks for the whole table; any other message goes back as it came, which
      // makes the echo.
      if (String(pedido) !== 'tudo') return fio.send(String(pedido))
      const linhas = tudo.all() as { id: string; texto: string }[]
      // The stored text is already JSON, so it is joined as it stands, without being parsed and
      // written again.
      return fio.send(`[${linhas.map(l => `{"id":"${l.id}","dados":${l.texto}}`).join(',')}]`)
    }),
  )
  const fio = new WebSocket(`ws://127.0.0.1:${(servico.address() as AddressInfo).port}`)
  await once(fio, 'open')
  // One request at a time: the next message to arrive is taken as the answer, so two overlapping
  // calls would both resolve with the first one.
  const pedir = async (texto: string): Promise<unknown> => {
    fio.send(texto)
    const [resposta] = await once(fio, 'message')
    return JSON.parse(String(resposta))
  }
  return {
    lerTudo: () => pedir('tudo'),
    // The write is synchronous and ends before the echo is asked for, so the time is the sum of
    // the two.
    gravarERepassar: async (id: string, dados: object) => {
      const texto = JSON.stringify(dados)
      gravar.run(id, texto)
      await pedir(texto)
    },
    fechar: () => {
      fio.terminate()
      servico.close()
      banco.close()
    },
  }
}

type Quem = 'admin' | 'outro'
const endereco = (ambiente: string, quem: Quem = 'admin') => `${quem}@${ambiente}.example`

/** Uma página já ligada ao servidor. Duas da mesma pessoa seriam abas do mesmo aparelho, que trabalham juntas. */
async function abrirPagina(servidor: Servidor, ambiente = CHEIO, quem: Quem = 'admin'): Promise<Nuvem> {
  const nuvem = criarNuvem({
    endereco: servidor.endereco,
    disco: null,
    guardados: { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() },
    criarSoquete: url => new WebSocket(url),
  })
  await nuvem.autenticacao.entrar(endereco(ambiente, quem), SENHA)
  // One full read before handing the page over, so that connecting and signing in stay out of what
  // is timed later.
  await lerDocumento(documentoPorCaminho(nuvem.banco, 'orgs', ambiente))
  return nuvem
}

/** Resolve no primeiro retrato que serve. */
const retrato = (alvo: Consulta, serve: (r: RetratoDaConsulta) => boolean): Promise<void> =>
  new Promise((pronto, falhou) => {
    // Snapshots that do not serve are ignored, and a second `pronto()` does nothing to a promise
    // already resolved. The listener is not removed here.
    ouvir(alvo, (r: RetratoDaConsulta) => serve(r) && pronto(), falhou)
  })

const fichasDe = ({ banco }: Nuvem, ambiente = CHEIO) => colecaoPorCaminho(banco, 'orgs', ambiente, COLECAO)
const fichaDe = ({ banco }: Nuvem, ambiente = CHEIO) =>
  documentoPorCaminho(banco, 'orgs', ambiente, COLECAO, 'pessoa-0')

async function semear(servidor: Servidor, ambiente: string, documentos: readonly Documento[]): Promise<void> {
  const admin = { nome: 'Administrador', email: endereco(ambiente), senha: SENHA }
  await criarAmbiente(servidor, { id: ambiente, nome: 'Medidas' }, admin)
  // The second person is what lets a test open two pages that do not behave as tabs of one device.
  await criarPessoa(servidor, ambiente, { ...admin, email: endereco(ambiente, 'outro'), role: 'Admin' })
  // Batches of 500, so the 5,000 records go in ten writes.
  for (let i = 0; i < documentos.length; i += 500) {
    const lote = servidor.banco.lote()
    for (const [id, texto] of documentos.slice(i, i + 500))
      lote.gravar(`orgs/${ambiente}/${COLECAO}/${id}`, JSON.parse(texto))
    await servidor.banco.escrever(lote)
  }
}

async function medirPrimeiroRetrato(servidor: Servidor, referencia: Referencia): Promise<number> {
  const voltas = 9
  const paginas: Nuvem[] = []
  // Each turn, warm-up included, takes a page that has not yet listened to the collection; a page
  // used twice could already hold the records. They are all opened beforehand, outside the timing.
  for (let i = 0; i < voltas + AQUECIMENTO; i++) paginas.push(await abrirPagina(servidor))
  const novas = paginas.values()
  // A partial snapshot does not count: it resolves only with all 5,000 records.
  const medido = () => retrato(fichasDe(novas.next().value!), r => r.size === FICHAS)
  const valor = await comparar(voltas, medido, referencia.lerTudo)
  await Promise.all(paginas.map(p => p.fechar()))
  return valor
}

async function medirChegada(servidor: Servidor, referencia: Referencia, ficha: object): Promise<number> {
  const quemGrava = await abrirPagina(servidor)
  const quemOuve = await abrirPagina(servidor, CHEIO, 'outro')
  // The text of `observacoes` is the name of the event, so each turn waits for its own change and
  // not for a late one from the turn before.
  const vistas = new EventEmitter()
  const alvo = consulta(fichasDe(quemOuve), onde(CAMPO_ID, '==', 'pessoa-0'))
  ouvir(alvo, ({ docs }: RetratoDaConsulta) => {
    for (const doc of docs) vistas.emit(String(doc.data().observacoes))
  })
  let vez = 0
  let gravou: Promise<void> | undefined
  const gravarEVer = async () => {
    const observacoes = `vez ${vez++}`
    // The wait is set up before the write. An event emitted with nobody listening is lost, and the
    // turn would never end.
    const vista = once(vistas, observacoes)
    // Not awaited here: what is timed ends when the other page sees the change, not when the
    // writer gets its confirmation.
    gravou = atualizarDocumento(fichaDe(quemGrava), { observacoes })
    await vista
  }
  // Waits for the confirmation left pending by `gravarEVer`, then gives the event loop five turns
  // to finish what remains.
  const escoar = async () => {
    await gravou
    for (let volta = 0; volta < 5; volta++) await proximaVolta()
  }
  // `vez` is shared with the other side, so the text written changes at every turn here too.
  const aMao = () => referencia.gravarERepassar('pessoa-0', { ...ficha, vez: vez++ })
  const valor = await comparar(200, gravarEVer, aMao, escoar)
  await Promise.all([quemGrava.fechar(), quemOuve.fechar()])
  return valor
}

async function medirOuvintes(servidor: Servidor): Promise<number> {
  const [cheia, vazia, ouvinte] = [
    await abrirPagina(servidor),
    await abrirPagina(servidor, VAZIO),
    await abrirPagina(servidor, CHEIO, 'outro'),
  ]
  const alvos = Array.from({ length: 1_000 }, (_, i) =>
    consulta(fichasDe(ouvinte), onde('empresaId', '==', `outra-${i}`)),
  )
  // Any snapshot serves, even an empty one: it shows that the query is already answered. The
  // writes are only timed once all 1,000 are.
  await Promise.all(alvos.map(alvo => retrato(alvo, () => true)))
  let vez = 0
  const gravar = (pagina: Nuvem, ambiente: string) => () =>
    atualizarDocumento(fichaDe(pagina, ambiente), { observacoes: `vez ${vez++}` })
  // Both sides write the same field in environments filled alike; the 1,000 queries are all on
  // `CHEIO`.
  const valor = await comparar(200, gravar(cheia, CHEIO), gravar(vazia, VAZIO))
  await Promise.all([cheia.fechar(), vazia.fechar(), ouvinte.fechar()])
  return valor
}

export const medir: Medir = async () => {
  const pasta = mkdtempSync(join(tmpdir(), 'medidas-'))
  const documentos = await fichas()
  const servidor = await abrirServidor({ porta: 0, dados: join(pasta, 'dados'), registro: 'calado' })
  const referencia = await abrirReferencia(pasta, documentos)
  try {
    for (const ambiente of [CHEIO, VAZIO]) await semear(servidor, ambiente, documentos)
    return [
      {
        nome: 'primeiro retrato de 5.000 fichas ÷ ler, enviar e abrir o mesmo JSON à mão',
        valor: await medirPrimeiroRetrato(servidor, referencia),
        limite: 2,
      },
      {
        nome: 'uma ficha gravada até a tela de outra página ÷ um eco e uma gravação simples',
        valor: await medirChegada(servidor, referencia, JSON.parse(documentos[0]![1])),
        limite: 2,
        porQuePassa:
          'A régua grava uma linha; a ficha leva ao disco também o histórico, os índices, a sequência e o id que impede a repetição. Só cabe no limite quando é o disco que demora, igual para as duas.',
      },
      {
        nome: 'uma escrita com 1.000 ouvintes no mesmo ambiente ÷ sem nenhum',
        valor: await medirOuvintes(servidor),
        limite: 1.2,
      },
    ]
  } finally {
    referencia.fechar()
    await servidor.fechar()
    rmSync(pasta, { recursive: true, force: true })
  }
}
