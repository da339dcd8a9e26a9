/*
 * Runs one real server for the whole suite and talks to it over test connections, checking what a
 * page sees after writes, refusals, loss of access, slow reading and overload. A test usually
 * opens a query, writes through a connection and then looks at the live map the query returned.
 * Records and accounts outlive each test, so the tests stay apart by record ids and `lista`
 * values, and those that touch an account put it back at the end. A page that did not write must
 * first ask to be brought up to date, or its map may still be behind.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Escrita } from '../../comum/escrita'
import type { DadosCrus } from '../../comum/valores'
import { abrirServidorDosTestes, type PapelDeTeste } from '../paraTestes'
import { FioDeTeste } from './fioDeTeste'

const servidor = await abrirServidorDosTestes()
/**
 * Emptied with `splice(0)` after each test, so a connection is closed once and does not carry over
 * to the next test.
 */
const fios: FioDeTeste[] = []
afterEach(() => {
  for (const fio of fios.splice(0)) fio.fechar()
})

/**
 * Each connection gets its own token, so two calls with the same role act as two tabs of one
 * person.
 */
async function ligar(papel: PapelDeTeste): Promise<FioDeTeste> {
  const fio = await FioDeTeste.ligar(servidor.endereco, (await servidor.entrar(papel)).token)
  fios.push(fio)
  return fio
}

const GRUPOS = 'orgs/alfa/grupos'
const gravar = (id: string, dados: DadosCrus): Escrita => ({ op: 'gravar', caminho: `${GRUPOS}/${id}`, dados })
const apagar = (id: string): Escrita => ({ op: 'apagar', caminho: `${GRUPOS}/${id}` })
/**
 * Sorted by name, so the assertions check which records are present and not the order the map
 * holds them in.
 */
const nomes = (resposta: Map<string, DadosCrus>) => [...resposta.values()].map(d => d.nome).sort()
/** Tudo o que já foi gravado chegou a esta página. */
const emDia = (fio: FioDeTeste, seq: number) => fio.pedir({ t: 'alcancar', ambiente: 'alfa', seq })

test('a mudança chega às escutas de quem gravou antes da confirmação, e às dos outros', async () => {
  const [admin, rh] = await Promise.all([ligar('Admin'), ligar('RH')])
  const daquiTurno = await admin.ouvir({ colecao: GRUPOS, filtros: [['turno', '==', 'noite']] })
  const dela = await rh.ouvir({ colecao: GRUPOS })

  // No catching up is needed for this connection: its own queries must already show the write when
  // `gravar` resolves. The RH connection has no such promise, so it waits for the returned
  // sequence.
  const resposta = await admin.gravar(
    gravar('a', { nome: 'A', turno: 'noite' }),
    gravar('b', { nome: 'B', turno: 'dia' }),
  )
  expect(nomes(daquiTurno)).toEqual(['A'])
  const { seqs } = resposta as { seqs: Record<string, number> }
  await emDia(rh, seqs.alfa!)
  expect(nomes(dela)).toEqual(['A', 'B'])

  // Record `a` leaves by no longer matching the filter, not by being deleted. Record `b` had
  // `turno` set to `dia`, so its deletion must change nothing here.
  await admin.gravar({ op: 'atualizar', caminho: `${GRUPOS}/a`, dados: { turno: 'dia' } }, apagar('b'))
  expect(nomes(daquiTurno)).toEqual([])
})

test('a gravação recusada não entra quando outra aba a repete, ainda que já pudesse', async () => {
  const [uma, outra] = await Promise.all([ligar('Admin'), ligar('Admin')])
  const escritas: Escrita[] = [{ op: 'atualizar', caminho: `${GRUPOS}/tardio`, dados: { nome: 'recusado' } }]
  // The fixed id is what makes both tabs send the same write; with a fresh id the second attempt
  // would be judged anew.
  const pedido = { t: 'gravar' as const, gravacao: { id: 'a-mesma-gravacao', escritas } }
  const recusa = { code: 'not-found' }
  await expect(uma.pedir(pedido)).rejects.toMatchObject(recusa)
  // Now the record exists, so the update would succeed if it ran again. The second tab must still
  // get `not-found`, and the write meant to be refused must not replace `certo`.
  await uma.gravar(gravar('tardio', { nome: 'certo' }))
  await expect(outra.pedir(pedido)).rejects.toMatchObject(recusa)
  expect(await uma.gravar(apagar('tardio'))).toMatchObject({ t: 'gravado' })
})

test('uma consulta com limite mostra sempre os primeiros', async () => {
  const admin = await ligar('Admin')
  await admin.gravar(...['p3', 'p1', 'p5', 'p4'].map(nome => gravar(nome, { nome, lista: 'limite' })))
  const primeiros = await admin.ouvir({
    colecao: GRUPOS,
    filtros: [['lista', '==', 'limite']],
    ordem: [['nome', 'asc']],
    limite: 3,
  })
  expect(nomes(primeiros)).toEqual(['p1', 'p3', 'p4'])
  // Inserting `p2` pushes `p4` out of the three places, although the commit does not mention `p4`.
  await admin.gravar(gravar('p2', { nome: 'p2', lista: 'limite' }))
  expect(nomes(primeiros)).toEqual(['p1', 'p2', 'p3'])
  // With `p1` and `p3` gone only `p2` is left of the three shown, so `p4` and `p5` have to be
  // fetched from beyond the old limit.
  await admin.gravar(apagar('p1'), apagar('p3'))
  expect(nomes(primeiros)).toEqual(['p2', 'p4', 'p5'])
})

test('quem volta recebe só a diferença, com o que saiu', async () => {
  const admin = await ligar('Admin')
  const consulta = { colecao: GRUPOS, filtros: [['lista', '==', 'volta'] as ['lista', '==', string]] }
  await admin.gravar(...['v1', 'v2', 'v3'].map(nome => gravar(nome, { nome, lista: 'volta' })))
  await admin.ouvir(consulta)
  // The sequence of the last snapshot is the point from which the second connection asks for the
  // difference.
  const { seq } = admin.recebidas.findLast(m => m.t === 'retrato')!
  // One of each case: `v1` is deleted, `v2` stops matching the filter, `v4` enters. `v3` does not
  // change and so must not be sent again.
  await admin.gravar(
    apagar('v1'),
    gravar('v2', { nome: 'v2', lista: 'outra' }),
    gravar('v4', { nome: 'v4', lista: 'volta' }),
  )

  const outra = await ligar('Admin')
  await outra.ouvir(consulta, seq)
  const retrato = outra.recebidas.findLast(m => m.t === 'retrato')!
  expect(retrato).toMatchObject({ inteira: false, docs: [{ id: 'v4' }] })
  expect(retrato.sairam.sort()).toEqual(['v1', 'v2'])

  // A cópia é de quando a pessoa via outros campos: a diferença a deixaria com eles.
  await outra.pedir({
    t: 'ouvir',
    consulta: { filtros: consulta.filtros, colecao: GRUPOS, ordem: [] },
    desde: seq,
    acesso: '[[],["nome"]]',
  })
  expect(outra.recebidas.findLast(m => m.t === 'retrato')).toMatchObject({ inteira: true, acesso: '' })
})

test('quem perde o acesso deixa de receber na hora, sem reconectar', async () => {
  const [admin, rh] = await Promise.all([ligar('Admin'), ligar('RH')])
  const vistos = await rh.ouvir({ colecao: GRUPOS })
  const perfil = `orgs/alfa/usuarios/${servidor.uids.RH}`
  // Both writes travel in one commit. If the new record were delivered before the profile change
  // took effect, RH would still see `Segredo`.
  await admin.gravar(
    { op: 'atualizar', caminho: perfil, dados: { ativo: false } },
    gravar('segredo', { nome: 'Segredo' }),
  )
  await rh.esperar(m => m.t === 'erro' && m.erro.code === 'permission-denied')
  expect(nomes(vistos)).not.toContain('Segredo')
  await expect(rh.ouvir({ colecao: GRUPOS })).rejects.toMatchObject({ code: 'permission-denied' })
  // The server is shared, and later tests connect as RH and need the account active.
  await admin.gravar({ op: 'atualizar', caminho: perfil, dados: { ativo: true } })
  await expect(rh.ouvir({ colecao: GRUPOS })).resolves.toBeDefined()
})

test('conta desativada e sessão revogada saem do canal', async () => {
  const fio = await ligar('Financeiro')
  await servidor.contas.mudar(servidor.uids.Financeiro, { desativada: true })
  await fio.esperar(m => m.t === 'saiu' && m.erro.code === 'auth/user-token-expired')
  // Enables the account again, because the server and its accounts last for the whole suite.
  await servidor.contas.mudar(servidor.uids.Financeiro, { desativada: false })
})

test.each<[string, PapelDeTeste, Escrita]>([
  ['quem não é Admin não grava grupos', 'RH', gravar('x', { nome: 'X' })],
  ['nem muda o próprio papel', 'RH', { op: 'atualizar', caminho: 'orgs/alfa/usuarios/{RH}', dados: { role: 'Admin' } }],
  ['o Admin não grava em outro ambiente', 'Admin', { op: 'gravar', caminho: 'orgs/beta/grupos/x', dados: {} }],
  ['nem nas contas', 'Admin', { op: 'gravar', caminho: 'contas/x', dados: {} }],
  [
    'nem campos que são do servidor',
    'Admin',
    { op: 'atualizar', caminho: 'orgs/alfa/usuarios/{RH}', dados: { email: 'a@b.c' } },
  ],
  ['nem em coleção que ninguém declarou', 'Admin', { op: 'gravar', caminho: 'orgs/alfa/qualquer/x', dados: {} }],
])('%s', async (_, papel, escrita) => {
  const fio = await ligar(papel)
  // `{RH}` in the table stands for the uid of the RH account; the expected message must carry the
  // path with the real uid.
  const caminho = escrita.caminho.replace('{RH}', servidor.uids.RH)
  await expect(fio.gravar({ ...escrita, caminho } as Escrita)).rejects.toMatchObject({
    code: 'permission-denied',
    message: expect.stringContaining(`/documents/${caminho}`),
  })
})

test('uma página que não lê não faz o servidor guardar nada para ela, e depois recebe tudo', async () => {
  const [admin, lenta] = await Promise.all([ligar('Admin'), ligar('RH')])
  const vistos = await lenta.ouvir({ colecao: GRUPOS, filtros: [['lista', '==', 'lenta']] })
  // The page stops reading its socket, so whatever the server sends piles up on the way instead of
  // arriving.
  lenta.soquete.pause()
  const grande = 'x'.repeat(200_000)
  let ultima = 0
  // 120 writes of 200,000 characters, about 24 MB, go over only ten ids. Id `l0` gets rounds 0, 10
  // and so on up to 110, so the final names are `volta 110` to `volta 119`.
  for (let i = 0; i < 120; i++) {
    const { seqs } = (await admin.gravar(gravar(`l${i % 10}`, { nome: `volta ${i}`, lista: 'lenta', grande }))) as {
      seqs: Record<string, number>
    }
    ultima = seqs.alfa!
  }
  lenta.soquete.resume()
  await emDia(lenta, ultima)
  expect(nomes(vistos)).toEqual(Array.from({ length: 10 }, (_, i) => `volta ${110 + i}`))
  // Fewer than 100 change messages for 120 writes shows that intermediate versions were skipped
  // while the page was not reading, yet the last version of each record arrived.
  expect(lenta.recebidas.filter(m => m.t === 'mudou').length).toBeLessThan(100)
})

test('uma gravação vazia e um limite absurdo são pedidos malformados', async () => {
  const fio = await ligar('Admin')
  await expect(fio.gravar()).rejects.toMatchObject({ code: 'invalid-argument' })
  await expect(fio.ouvir({ colecao: GRUPOS, limite: 1e300 })).rejects.toMatchObject({ code: 'invalid-argument' })
})

test('uma pessoa acompanha até um limite, em todas as ligações juntas, pelo que as consultas pesam', async () => {
  const [uma, outra] = await Promise.all([ligar('Cliente'), ligar('Cliente')])
  const comprida = (fio: FioDeTeste, letra: string) => {
    // Each query weighs about 4.17 million: some 3.9 million of text, 256 for each of 1,001
    // values, and the fixed 4,096. Five come to about 20.8 million and fit under 24,576,000; a
    // sixth would reach 25 million.
    const textos = Array.from({ length: 1_000 }, (_, i) => `${i}${letra.repeat(3_900)}`)
    return fio.ouvir({
      colecao: 'orgs/alfa/rondas_execucoes',
      filtros: [
        ['clienteId', '==', 'cliente-1'],
        ['postoId', 'in', textos],
      ],
    })
  }
  // The eight queries are split between two connections of the same person, so three refusals
  // prove that the quota is counted per person and not per connection.
  const cabem = await Promise.allSettled([...'abcdefgh'].map((letra, i) => comprida(i % 2 ? uma : outra, letra)))
  const recusas = cabem.flatMap(desfecho => (desfecho.status === 'rejected' ? [desfecho.reason.code] : []))
  expect(recusas).toEqual(Array(3).fill('resource-exhausted'))
  // A vizinha não paga por ela.
  await expect(comprida(await ligar('Admin'), 'a')).resolves.toBeDefined()
  outra.fechar()
  // `uma` asked for only four of the eight, so at least one of the five accepted belongs to
  // `outra` and closing it makes room. The retry is needed because the server learns of the
  // closing a little later.
  await vi.waitFor(() => comprida(uma, 'i'))
})
