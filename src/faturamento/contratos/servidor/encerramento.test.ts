/*
 * Checks what the ending of a contract does to its service posts, through the real triggers and
 * the daily routine on a test server. Endings are stored as a sequence of records (notified,
 * concluded, reverted), and each helper waits for the triggers before the test reads the posts
 * again. Dates are counted from today, so one scenario covers an end still to come and another an
 * end already past. The tests share one database and must run one after the other.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import type { EncerramentoDeContrato } from '../contratoSituacao'

const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const lerPosto = async (id: string) => (await banco.ler<Posto>(`${RAIZ}/postos/${id}`))!

/**
 * Grows across all the tests and is added to the clock, so records made within the same
 * millisecond still have distinct ids and increasing times.
 */
let passo = 0
const registrar = async (tipo: EncerramentoDeContrato['tipo'], resto: Partial<EncerramentoDeContrato> = {}) => {
  const quando = new Date(Date.now() + ++passo).toISOString()
  await guardar(`contratos_encerramentos/${passo}`, { contratoId: 'k', tipo, quando, ...resto })
  await gatilhos.esperar()
}
/**
 * The notice carries the date and the conclusion carries the posts, so it takes the two records to
 * close anything.
 */
const encerrar = async (dataEfeito: Dia) => {
  await registrar('notificado', { dataEfeito })
  await registrar('concluido', { postosQueFecham: ['portaria', 'passa'] })
}

beforeEach(async () => {
  for (const { id } of await banco.buscar(`${RAIZ}/contratos_encerramentos`))
    await banco.apagar(`${RAIZ}/contratos_encerramentos/${id}`)
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo' })
  // De outra empresa do grupo: quem encerra o de antes pode não o ver.
  const renovado = { clienteId: 'c', status: 'Ativo', vigenciaInicio: somarDias(hoje(), 60) }
  // This contract lists `passa` among its addresses. That is why `passa` stays open although
  // `encerrar` marks it to close.
  await guardar('contratos/novo', { ...renovado, enderecos: [{ postoId: 'passa' }] })
  for (const nome of ['portaria', 'passa', 'continua']) {
    // Deleted before being stored again, so that no dated history from the previous test remains
    // on the post.
    await banco.apagar(`${RAIZ}/postos/${nome}`)
    await guardar(`postos/${nome}`, { nome, clienteId: 'c', contratoId: 'k', status: 'Ativo' })
  }
})

test('os postos marcados fecham no dia seguinte ao último de serviço, e voltar atrás é como se nunca tivessem fechado', async () => {
  const fim = somarDias(hoje(), 10)
  const fecho = somarDias(fim, 1)
  await encerrar(fim)
  expect(await lerPosto('portaria')).toMatchObject({ status: 'Ativo', fechaEm: fecho })
  // `passa` has another contract to go on with, and `continua` was never marked.
  for (const id of ['passa', 'continua']) expect((await lerPosto(id)).fechaEm, id).toBeUndefined()
  await registrar('revertido')
  expect((await lerPosto('portaria')).fechaEm).toBeNull()

  await encerrar(fim)
  const rodar = (dia: Dia) => rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, new Date(`${dia}T03:00:00Z`))
  // On the last day of service the post must still be open; the closing waits for the next day.
  await rodar(fim)
  expect(await lerPosto('portaria')).toMatchObject({ status: 'Ativo', fechaEm: fecho })
  // O servidor esteve parado dois dias.
  await rodar(somarDias(fecho, 2))
  const fechado = await lerPosto('portaria')
  expect(fechado).toMatchObject({ status: 'Inativo', fechaEm: null })
  // The routine ran two days late, yet the closing carries its proper date: open on `fim`, closed
  // on `fecho`.
  expect([fim, fecho].map(dia => abertoNoDia(fechado, dia))).toEqual([true, false])
})

test('o contrato que já acabou fecha os postos logo, desde o dia; o que fechou por outra razão não reabre com ele', async () => {
  const fim = somarDias(hoje(), -5)
  await encerrar(fim)
  const fechado = await lerPosto('portaria')
  expect(fechado.status).toBe('Inativo')
  expect([fim, somarDias(fim, 1)].map(dia => abertoNoDia(fechado, dia))).toEqual([true, false])
  await registrar('revertido')
  const aberto = await lerPosto('portaria')
  // An empty history shows that the closing was erased, rather than followed by a reopening.
  expect([aberto.status, aberto.anteriores ?? []]).toEqual(['Ativo', []])

  // Closed nine days before the contract ends, so the ending has nothing to close here and its
  // reversal nothing to reopen.
  await banco.atualizar(`${RAIZ}/postos/portaria`, { status: 'Inativo', valeDesde: somarDias(fim, -9) })
  await encerrar(fim)
  await registrar('revertido')
  expect((await lerPosto('portaria')).status).toBe('Inativo')
})

test('o posto que alguém fechou dias depois do fim do contrato fecha com ele; voltando atrás, fecha outra vez nesse dia', async () => {
  const fim = somarDias(hoje(), -5)
  const fechou = somarDias(fim, 3)
  await banco.atualizar(`${RAIZ}/postos/portaria`, { status: 'Inativo', valeDesde: fechou })
  const abertoEm = async (...dias: Dia[]) => {
    const posto = await lerPosto('portaria')
    return dias.map(dia => abertoNoDia(posto, dia))
  }
  // With the end on day 10, these are days 10, 11, 12 and 13; someone closed the post on day 13.
  const dias = [fim, somarDias(fim, 1), somarDias(fechou, -1), fechou] as const
  await encerrar(fim)
  expect(await abertoEm(...dias)).toEqual([true, false, false, false])
  await registrar('revertido')
  // Reverting gives back days 11 and 12, but the closing on day 13 was someone's own and stays.
  expect(await abertoEm(...dias)).toEqual([true, true, true, false])
})

test('quem encerra um contrato não mexe nos postos de outro cliente, ainda que os diga', async () => {
  const fim = somarDias(hoje(), 10)
  // `fechaEm` is the very day this ending would set, so a reversal that cleared by date alone
  // would be caught.
  const alheio = { nome: 'Alheio', clienteId: 'outro', status: 'Ativo', fechaEm: somarDias(fim, 1) }
  await guardar('postos/alheio', alheio)
  await registrar('notificado', { dataEfeito: fim })
  await registrar('concluido', { postosQueFecham: ['alheio'] })
  await registrar('revertido')
  expect(await lerPosto('alheio')).toMatchObject(alheio)
})

test('o posto a que, na ficha dele, se deu outro contrato já não fecha com o de antes', async () => {
  await encerrar(somarDias(hoje(), 10))
  // The date set by the ending must go once the post has another contract, or the routine would
  // close it under the new one.
  await banco.atualizar(`${RAIZ}/postos/portaria`, { contratoId: 'novo' })
  await gatilhos.esperar()
  expect(await lerPosto('portaria')).toMatchObject({ contratoId: 'novo', fechaEm: null })
})
