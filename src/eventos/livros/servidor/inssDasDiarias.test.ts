/*
 * Exercises the INSS bill that the triggers derive from payment batches, against one test server
 * shared by the three tests. Each step writes attendances and batches, waits for the triggers to
 * settle, then reads the bill back as a short string of status, cents and dates. The database
 * isn't reset between tests, so each one works on its own month and its own attendance ids.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { idDaGuia } from '../inssDasDiarias'
import { lerTitulosDosEventos } from './lerTitulosDosEventos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
afterAll(() => servidor.fechar())

const RAIZ = 'orgs/alfa'
const MES = '2026-12'
/**
 * The bill's id derives from the company and the month, so the path is known before the bill
 * exists.
 */
const GUIA = `${RAIZ}/despesas/${idDaGuia({ empresaId: 'e1', mes: MES })}`

/**
 * Merges, so later calls may pass just the changed fields. Waiting for the triggers is what lets
 * the next read see their effect.
 */
const escrever = async (colecao: string, id: string, dados: object) => {
  await banco.mesclar(`${RAIZ}/${colecao}/${id}`, dados)
  await servidor.gatilhos.esperar()
}
/**
 * A bill that doesn't exist comes back as null instead of a string, which the third test relies
 * on.
 */
const conta = async (caminho = GUIA) => {
  const lida = await banco.ler<Despesa>(caminho)
  return lida && [lida.status, lida.valorCentavos, lida.dataCompetencia, lida.dataVencimento].join(' ')
}
const naRemessa = (remessaId: string | null): Partial<PresencaDeEvento> => ({
  pagamento: remessaId ? 'em_remessa' : 'pendente',
  remessaId,
})
/**
 * The total in `resumo` stays at 1,907 however many attendances there are; the bills expected
 * below add up the amounts in `porPresenca`.
 */
const remessa = (presencaIds: string[], mes = MES): Partial<RemessaDeEvento> => ({
  data: `${mes}-28`,
  status: 'gerada',
  presencaIds,
  recibo: {
    competencias: [mes],
    empresaId: 'e1',
    resumo: { descontoCentavos: 1_907 },
    porPresenca: Object.fromEntries(
      presencaIds.map(id => [id, { brutoCentavos: 17_335, descontoCentavos: 1_907, competencia: mes }]),
    ),
  } as unknown as RemessaDeEvento['recibo'],
})

test('o INSS que se desconta é uma conta só do mês, que segue as remessas até ser paga', async () => {
  for (const id of ['a', 'b', 'c'])
    await escrever('eventos_presencas', id, {
      ...naRemessa(id === 'c' ? null : 'r1'),
      eventoId: 'n',
      localId: 'l',
      data: '2026-12-28',
      prestadorNome: id,
      diariaCentavos: 17_335,
    })
  // Two attendances at 1,907 make 3,814, booked on the first day of December and due on the 20th
  // of the next month, here across the year's end.
  await escrever('eventos_remessas', 'r1', remessa(['a', 'b']))
  expect(await conta()).toBe('Pendente 3814 2026-12-01 2027-01-20')

  // The result must cost the gross pay, 2 × 17,335 = 34,670. The bill brings 3,814 of it, so the
  // diárias have to enter net, at 15,428 each; entering them gross would count the INSS twice.
  const titulos = await lerTitulosDosEventos(banco, 'alfa', { de: MES, ate: MES }, '2026-12-28')
  const despesas = [...titulos.despesas, (await banco.ler<Despesa>(GUIA))!]
  expect(montarDre({ faturas: [], despesas, de: MES, ate: MES }).custosCentavos).toBe(2 * 17_335)

  // With both attendances released and the batch cancelled nothing is owed, and the bill stays on
  // record as cancelled.
  await escrever('eventos_presencas', 'a', naRemessa(null))
  await escrever('eventos_presencas', 'b', naRemessa(null))
  await escrever('eventos_remessas', 'r1', { status: 'cancelada' })
  expect(await conta()).toMatch(/^Cancelada/)

  // The same bill comes back to life under the same id, now for one attendance.
  await escrever('eventos_presencas', 'a', naRemessa('r2'))
  await escrever('eventos_remessas', 'r2', remessa(['a']))
  expect(await conta()).toMatch(/^Pendente 1907/)

  // Once paid, the bill no longer follows the batches. What "c" adds goes to a complement with its
  // own id suffix, and as December is closed it is booked in January while keeping the due date.
  await banco.atualizar(GUIA, { status: 'Pago', dataPagamento: '2027-01-20', valorPagoCentavos: 1_907 })
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: MES })
  await escrever('eventos_presencas', 'c', naRemessa('r3'))
  await escrever('eventos_remessas', 'r3', remessa(['c']))
  expect(await conta()).toMatch(/^Pago 1907/)
  const complemento = `${GUIA}_compl1`
  expect(await conta(complemento)).toBe('Pendente 1907 2027-01-01 2027-01-20')

  // The second write to "r3" only fires the trigger again: a complement cancelled by hand must not
  // be reopened by it.
  await banco.atualizar(complemento, { status: 'Cancelada', exclusao: { motivo: 'está na guia do contador' } })
  await escrever('eventos_remessas', 'r3', { conciliadoEm: '2026-12-29' })
  expect(await conta(complemento)).toMatch(/^Cancelada/)
})

test('o mês que o contador já tinha pago só deve a diária que se paga depois; desfeita a guia, nada se deve duas vezes', async () => {
  const mes = '2026-10'
  const guia = `${RAIZ}/despesas/${idDaGuia({ empresaId: 'e1', mes })}`
  // Only "antiga" is written with the triggers off and dated within its own month, so no bill is
  // born from it; the others pass through the triggers with the current date.
  const pagar = async (remessaId: string, ...presencaIds: string[]) => {
    for (const id of presencaIds)
      await escrever('eventos_presencas', id, { ...naRemessa(remessaId), diariaCentavos: 17_335 })
    const antiga = remessaId === 'antiga'
    const criada = { ...remessa(presencaIds, mes), criadoEm: antiga ? new Date(`${mes}-28`) : new Date() }
    const quem = antiga ? banco.semGatilhos() : banco
    await quem.gravar(`${RAIZ}/eventos_remessas/${remessaId}`, criada)
    await servidor.gatilhos.esperar()
  }
  // Replaces the closing month that the first test left in the shared database.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '' })
  // Three attendances are in batches, yet only "f" is owed: 1,907 and not 5,721.
  await pagar('antiga', 'd', 'e')
  await pagar('tardia', 'f')
  expect(await conta(guia)).toMatch(/^Pendente 1907/)
  // Touching the old batch runs its trigger now that a bill exists, and "d" and "e" must still
  // stay out.
  await escrever('eventos_remessas', 'antiga', { conciliadoEm: '2026-12-29' })
  expect(await conta(guia)).toMatch(/^Pendente 1907/)

  // While the bill is paid, "g" falls to the complement. Back to pending, the bill takes in "f",
  // "g" and "h", 3 × 1,907 = 5,721, and the complement is cancelled so that "g" isn't owed twice.
  await banco.atualizar(guia, { status: 'Pago', dataPagamento: '2026-12-29', valorPagoCentavos: 1_907 })
  await pagar('outra', 'g')
  await banco.atualizar(guia, { status: 'Pendente', dataPagamento: null, valorPagoCentavos: 0 })
  await pagar('mais-uma', 'h')
  expect([await conta(guia), await conta(`${guia}_compl1`)]).toEqual([
    expect.stringMatching(/^Pendente 5721/),
    expect.stringMatching(/^Cancelada/),
  ])
})

test('a diária cujo INSS o contador já pagou, devolvida pelo banco e paga outra vez, não o deve de novo', async () => {
  const mes = '2026-09'
  const guia = `${RAIZ}/despesas/${idDaGuia({ empresaId: 'e1', mes })}`
  const vinculos = { A: 'i', B: 'j', C: 'k' }
  // The September bill falls due on 20 October, between the two return dates used below.
  const devolvida = (em: string) => ({ situacao: 'rejeitado', reparo: { acao: 'devolvida', em } })
  // "i" voltou depois de a guia do mês se pagar, e "j", antes: o INSS desta não estava nela.
  const conciliacao = { A: devolvida('2026-11-03T12:00:00Z'), B: devolvida('2026-10-02T12:00:00Z') }
  const velha = { ...remessa(['i', 'j', 'k'], mes), vinculos, conciliacao, criadoEm: new Date(`${mes}-28`) }
  await banco.semGatilhos().gravar(`${RAIZ}/eventos_remessas/velha`, velha)
  // "k" stays linked to the old batch, while "i" and "j" move on to new ones.
  await escrever('eventos_presencas', 'k', { ...naRemessa('velha'), diariaCentavos: 17_335 })
  const pagarDeNovo = async (remessaId: string, ...ids: string[]) => {
    for (const id of ids) await escrever('eventos_presencas', id, { ...naRemessa(remessaId), diariaCentavos: 17_335 })
    await escrever('eventos_remessas', remessaId, { ...remessa(ids, mes), criadoEm: new Date() })
  }
  await pagarDeNovo('de-novo', 'i')
  expect(await conta(guia)).toBeNull()
  await pagarDeNovo('de-novo-2', 'j')
  expect(await conta(guia)).toMatch(/^Pendente 1907/)
  // Com a guia já lançada, as de antes continuam pagas por fora.
  await escrever('eventos_remessas', 'de-novo-2', { conciliadoEm: '2026-12-29' })
  expect(await conta(guia)).toMatch(/^Pendente 1907/)
})
