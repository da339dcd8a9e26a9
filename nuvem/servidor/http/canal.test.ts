/*
 * Checks how the WebSocket channel copes when one person opens many connections: what awaits an
 * answer is held to a limit and then handled in order, and long messages sent in pieces all get
 * finished. Both tests share one server and use raw `ws` connections, which enter with a token
 * before sending anything else.
 */
import { once } from 'node:events'
import { setTimeout as esperar } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import type { ResultadoDaGravacao } from '../armazem/porta'
import { Canal } from '../canal/canal'
import { FioDeTeste } from '../canal/fioDeTeste'
import { abrirServidorDosTestes } from '../paraTestes'

const servidor = await abrirServidorDosTestes()
const MEGA = 1_000_000

test('o que espera resposta ocupa até um limite, por mais ligações que a pessoa abra, e depois entra tudo pela ordem', async () => {
  const { token } = await servidor.entrar('Admin')
  const vizinho = await FioDeTeste.ligar(servidor.endereco, (await servidor.entrar('RH')).token)
  onTestFinished(() => vizinho.fechar())
  let responder = (_: ResultadoDaGravacao) => {}
  const resposta = new Promise<ResultadoDaGravacao>(pronta => {
    responder = pronta
  })
  // All writes get this same pending promise, so none is answered until `responder` is called.
  vi.spyOn(servidor.armazem, 'gravar').mockReturnValue(resposta)
  // The spy still runs the real method; it only records the texts that got through to the channel.
  const receber = vi.spyOn(Canal.prototype, 'receber')
  onTestFinished(() => void vi.restoreAllMocks())

  // Three writes of this size make a message of about 3 MB; 15 messages on each of two connections
  // offer 90 MB in all.
  const dados = { a: 'x'.repeat(MEGA) }
  const escritas = [1, 2, 3].map(i => ({ op: 'gravar', caminho: `orgs/alfa/grupos/g${i}`, dados }))
  const ns = Array.from({ length: 15 }, (_, i) => i + 1)
  const ligar = async () => {
    // De longe, as mensagens vêm comprimidas: três megas em três kB.
    const headers = { 'x-forwarded-for': '203.0.113.7' }
    const fio = new WebSocket(servidor.endereco.replace('http', 'ws') + ROTA_DO_CANAL, { headers })
    onTestFinished(() => fio.terminate())
    const respostas: { t: string; n: number }[] = []
    fio.on('message', mensagem => respostas.push(JSON.parse(String(mensagem))))
    await once(fio, 'open')
    fio.send(JSON.stringify({ t: 'entrar', token }))
    // `splice(0)` empties the list as it reads, so only the answers to the writes are left for the
    // final comparison.
    await expect.poll(() => respostas.splice(0)).toMatchObject([{ t: 'entrou' }])
    return { fio, respostas }
  }
  const ligacoes = [await ligar(), await ligar()]
  for (const [i, { fio }] of ligacoes.entries())
    for (const n of ns) fio.send(JSON.stringify({ t: 'gravar', n, gravacao: { id: `gravacao-${i}-${n}`, escritas } }))

  const recebidos = () => receber.mock.calls.reduce((soma, [, texto]) => soma + texto.length, 0) / MEGA
  // Sixteen messages pass 48, more than the 15 that one connection sends, so both connections have
  // got something through.
  await expect.poll(recebidos).toBeGreaterThan(48)
  // Gives any excess time to arrive; without the pause the upper bound could pass too early.
  await esperar(500)
  expect(recebidos()).toBeLessThan(60)
  // Another account is still served while this person's messages are held up.
  await vizinho.ouvir({ colecao: 'orgs/alfa/grupos' })

  // Releases every held write at once; each connection must then hear its 15 answers in the order
  // it sent them.
  responder({ seqs: {}, repetida: false })
  for (const { respostas } of ligacoes)
    await expect.poll(() => respostas).toEqual(ns.map(n => ({ t: 'gravado', n, seqs: {} })))
})

test('muitas ligações da mesma pessoa, cada uma a meio de uma mensagem comprida, acabam todas de a mandar', async () => {
  const { token } = await servidor.entrar('Admin')
  const headers = { 'x-forwarded-for': '203.0.113.8' }
  const ligacoes = await Promise.all(
    Array.from({ length: 14 }, async () => {
      const fio = new WebSocket(servidor.endereco.replace('http', 'ws') + ROTA_DO_CANAL, { headers })
      onTestFinished(() => fio.terminate())
      const respostas: string[] = []
      fio.on('message', mensagem => respostas.push(JSON.parse(String(mensagem)).t))
      await once(fio, 'open')
      fio.send(JSON.stringify({ t: 'entrar', token }))
      await expect.poll(() => respostas).toEqual(['entrou'])
      return { fio, respostas }
    }),
  )
  // O navegador reparte assim o que é comprido.
  for (const { fio } of ligacoes) fio.send(`{"t":"sinal","x":"${'x'.repeat(2_000)}`, { fin: false })
  // Leaves time for all 14 unfinished halves to be pending together before any of them is
  // completed.
  await esperar(300)
  // This half closes the string and the object, so the two only form valid JSON once joined.
  for (const { fio } of ligacoes) fio.send(`${'x'.repeat(2_000)}"}`, { fin: true })
  for (const { respostas } of ligacoes) await expect.poll(() => respostas).toEqual(['entrou', 'sinal'])
})
