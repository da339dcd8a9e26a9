/*
 * Runs the exit alarm against the test server as one continuous story from 05:05 to 05:25. The
 * steps share the same store: notices, permissions and the record of who was rung carry over, so
 * their order matters. Each call to `as` sets the clock, runs the routine and returns the notice
 * texts in the order Admin, Operacional, RH, Financeiro.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, test, vi } from 'vitest'

const { banco, rotinas, uids } = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
afterEach(() => void vi.useRealTimers())

test('a noite que passou da hora com gente dentro chama, uma vez, quem responde por aquela casa', async () => {
  const permitir = (uid: string, permissoes: object) => banco.atualizar(`${RAIZ}/usuarios/${uid}`, { permissoes })
  // Called without houses it gives an empty list, which means answering for every house.
  const casas = (...casasPermitidas: string[]) => ({ recebeAlertasEventos: true, casasPermitidas })
  await permitir(uids.Admin, casas('outra'))
  await permitir(uids.Operacional, casas('clube'))
  await permitir(uids.RH, casas())
  await permitir(uids.Financeiro, { recebeAlertasEventos: false })
  const avisoDe = (uid: string) => `${RAIZ}/equipe_avisos/${uid}`
  // RH starts with an unread alarm, which the new one must not overwrite.
  await banco.gravar(avisoDe(uids.RH), { texto: 'Ligue já', alarme: true, lidoEm: null })

  // The end is earlier than the start, so a night dated the 5th ends at 05:00 on the 6th.
  const noite = { localId: 'clube', localNome: 'Clube', horaInicio: '22:00', horaFim: '05:00', status: 'Confirmado' }
  await banco.gravar(`${RAIZ}/eventos/n`, { ...noite, data: '2026-12-05' })
  // A closed night with someone still inside must not ring.
  await banco.gravar(`${RAIZ}/eventos/fechada`, { ...noite, data: '2026-12-05', status: 'Encerrado' })
  const entrar = (eventoId: string, quem: string, resto = {}) =>
    banco.gravar(`${RAIZ}/eventos_presencas/${eventoId}__${quem}`, {
      eventoId,
      entradaEm: '2026-12-06T01:00Z',
      ...resto,
    })
  await entrar('n', 'ana')
  await entrar('n', 'bia')
  // 07:50Z is 04:50 at -03:00: this person left in time, so the alarm counts 2 and not 3.
  await entrar('n', 'rui', { saidaEm: '2026-12-06T07:50Z' })
  await entrar('fechada', 'ana')

  const textos = async () => {
    const pessoas = [uids.Admin, uids.Operacional, uids.RH, uids.Financeiro]
    return Promise.all(pessoas.map(async uid => (await banco.ler<{ texto: string }>(avisoDe(uid)))?.texto))
  }
  const as = async (hora: string) => {
    // Just Date is faked; the real timers keep running, so asynchronous work is not frozen.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2026-12-06T${hora}:00-03:00`) })
    await rotinas.rodar('alarmarSaidas', 'alfa')
    return textos()
  }
  const alarme = '2 pessoa(s) sem check-out em Clube, que acabou às 05:00.'
  // With 15 minutes of tolerance, 05:05 is still too early. The same time rings once the setting
  // is cleared.
  await banco.gravar(`${RAIZ}/config/eventos`, { minutosCobrancaCheckout: 15 })
  expect(await as('05:05')).toEqual([undefined, undefined, 'Ligue já', undefined])
  await banco.gravar(`${RAIZ}/config/eventos`, {})
  expect(await as('05:05')).toEqual([undefined, alarme, 'Ligue já', undefined])
  expect(await banco.ler(avisoDe(uids.Operacional))).toMatchObject({ alarme: true, lidoEm: null })

  // Quem já o leu não o ouve de novo; quem tinha outro alarme a tocar ouve este depois.
  await banco.gravar(avisoDe(uids.Operacional), { texto: 'Lido', lidoEm: 'agora' })
  await banco.atualizar(avisoDe(uids.RH), { lidoEm: 'agora' })
  // RH has read the old alarm and now gets this one; Operacional keeps 'Lido', having been rung
  // already.
  expect(await as('05:10')).toEqual([undefined, 'Lido', alarme, undefined])
  // Só quem já não entra responde pela casa: alguém tem de saber.
  const outra = { ...noite, localId: 'salao', localNome: 'Salão', data: '2026-12-05' }
  await banco.gravar(`${RAIZ}/eventos/outra`, outra)
  await entrar('outra', 'eva')
  await permitir(uids.Admin, {})
  await permitir(uids.RH, casas('clube'))
  // Nobody answers for this house now, and that alone does not call the Admin.
  expect((await as('05:15'))[0]).toBeUndefined()
  await permitir(uids.Financeiro, casas('salao'))
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { ativo: false })
  // The one who answers for it is inactive, so the Admin is rung, even without the alert
  // permission.
  const [doAdmin, , , doBloqueado] = await as('05:20')
  expect([doAdmin, doBloqueado]).toEqual(['1 pessoa(s) sem check-out em Salão, que acabou às 05:00.', undefined])

  // E quando quem responde por ela está de férias.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { ativo: true, funcionarioId: 'gil' })
  await banco.gravar(`${RAIZ}/ferias/gil`, { funcionarioId: 'gil', inicio: '2026-12-01', fim: '2026-12-20' })
  // Marks the Admin's previous alarm as read, so that it does not hold back the next.
  await banco.gravar(avisoDe(uids.Admin), { texto: 'Lido', lidoEm: 'agora' })
  // A new event id, because the Admin is already on the record of the previous one.
  await banco.gravar(`${RAIZ}/eventos/maisUma`, { ...outra, localNome: 'Terraço' })
  await entrar('maisUma', 'eva')
  expect((await as('05:25'))[0]).toBe('1 pessoa(s) sem check-out em Terraço, que acabou às 05:00.')
})
