/*
 * Runs the trigger that keeps orders in step with the client of their post, against a single test
 * server. Each change is followed by a wait for the triggers, since the orders are rewritten after
 * the post's own write. The two tests share the database and must run in this order: the second
 * relies on client `b`, recorded by the first.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { OrdemServico } from '../ordemDeServico'

const { banco, gatilhos } = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
const ler = (id: string) => banco.ler<OrdemServico>(`${RAIZ}/ordens_servico/${id}`)

test('o posto que passa a outro cliente leva as ordens por começar, e a que se repete não volta ao de antes', async () => {
  await banco.gravar(`${RAIZ}/clientes/b`, { nome: 'Beta', contatoNome: 'Rui', contatoCargo: 'Síndico' })
  await banco.gravar(`${RAIZ}/contratos/k2`, { numero: '2027/2', clienteId: 'b', empresaId: 'e2' })
  await banco.gravar(`${RAIZ}/postos/p`, { nome: 'Doca', clienteId: 'a', contratoId: 'k1' })
  const ordem = { postoId: 'p', clienteId: 'a', clienteNome: 'Alfa', contratoId: 'k1', ativa: true, historico: [] }
  const abrir = (id: string, mais: object) => banco.gravar(`${RAIZ}/ordens_servico/${id}`, { ...ordem, ...mais })
  // Of these three only the scheduled order should move. The one in progress belongs to `a`, who
  // really had the post, and `de-outro` names `c`, who never did.
  await abrir('de-janeiro', { situacao: 'agendada', contato: { nome: 'Lia', cargo: '' } })
  await abrir('em-curso', { situacao: 'execucao' })
  await abrir('de-outro', { situacao: 'aberta', clienteId: 'c' })
  await banco.atualizar(`${RAIZ}/postos/p`, { clienteId: 'b', contratoId: 'k2' })
  await gatilhos.esperar()
  const daBeta = { clienteId: 'b', clienteNome: 'Beta', contratoNumero: '2027/2', empresaId: 'e2' }
  expect(await ler('de-janeiro')).toMatchObject({ ...daBeta, contato: { nome: 'Rui', cargo: 'Síndico' } })
  expect([await ler('em-curso'), await ler('de-outro')]).toMatchObject([{ clienteId: 'a' }, { clienteId: 'c' }])

  // Created with client `a` and contract `k1` although the post is already with `b`, as a copy of
  // an older order would be. Its creation alone has to set it right.
  await abrir('seguinte', { situacao: 'agendada', origem: 'recorrente' })
  await gatilhos.esperar()
  expect(await ler('seguinte')).toMatchObject(daBeta)
})

test('desfeita ou corrigida a mudança, voltam também as que já se começaram em nome de quem nunca teve o posto', async () => {
  await banco.gravar(`${RAIZ}/contratos/k3`, { numero: '2027/3', clienteId: 'a' })
  await banco.gravar(`${RAIZ}/postos/q`, { nome: 'Pátio', clienteId: 'a', contratoId: 'k3' })
  const abrir = (id: string, mais: object) =>
    banco.gravar(`${RAIZ}/ordens_servico/${id}`, { postoId: 'q', ativa: true, historico: [], ...mais })
  await abrir('por-comecar', { clienteId: 'a', situacao: 'aberta' })
  await abrir('de-a', { clienteId: 'a', situacao: 'execucao' })
  await banco.atualizar(`${RAIZ}/postos/q`, { clienteId: 'b' })
  await gatilhos.esperar()
  // O posto ainda cita o contrato do cliente de antes, e a ordem não.
  expect(await ler('por-comecar')).toMatchObject({ clienteId: 'b', contratoId: '', contato: { nome: 'Rui' } })
  // Started while the post was with `b`. Once the post goes back to `a`, `b` no longer counts as
  // having had it, so even this order in progress must change client.
  await abrir('comecada-por-engano', { clienteId: 'b', situacao: 'execucao' })
  await banco.atualizar(`${RAIZ}/postos/q`, { clienteId: 'a' })
  await gatilhos.esperar()
  const clientes = async () =>
    Promise.all(['por-comecar', 'de-a', 'comecada-por-engano'].map(async id => (await ler(id))?.clienteId))
  expect(await clientes()).toEqual(['a', 'a', 'a'])
  // Dating the change from `SEMPRE` leaves `a` as someone who never had the post. So `de-a`, which
  // stayed put in the first switch to `b` because it had begun, now moves as well.
  await banco.atualizar(`${RAIZ}/postos/q`, { clienteId: 'b', valeDesde: SEMPRE })
  await gatilhos.esperar()
  expect(await clientes()).toEqual(['b', 'b', 'b'])
})
