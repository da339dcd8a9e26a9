/*
 * Exercises how a phone keeps usable hours when its clock is wrong or has fallen back to 2015.
 * Each state is built from an earlier one: seguirAHora takes a new clock reading, acharAHora an
 * offset learned from the server, and porAcertar carries what comAHoraCerta needs to rewrite a
 * write.
 */
import type { Escrita } from '@nuvem/comum/escrita'
import { expect, test } from 'vitest'
import {
  acertarAConta,
  acharAHora,
  comAHoraCerta,
  HORA_POR_CONFERIR,
  type HoraDoAparelho,
  SEGUIR_A_HORA_MS,
  seguirAHora,
} from './horaPerdida'

const as = (hora: string, dia = '2026-09-08') => Date.parse(`${dia}T${hora}:00Z`)
/** O relógio que se apagou volta a andar daqui. */
const apagado = (minutos: number) => Date.UTC(2015, 0, 1) + minutos * 60_000
const agora = ({ desvioMs }: HoraDoAparelho, relogio: number) => new Date(relogio + desvioMs).toISOString()
const ronda = (dados: object): Escrita => ({
  op: 'criar',
  caminho: 'orgs/alfa/rondas_execucoes/r1',
  dados: { data: '2026-09-08', ...dados },
})

/** Às 01:50 de UTC (22:50 do dia 8) o telefone estava certo; ficou 40 minutos sem bateria, e longe do sinal. */
const certo = seguirAHora(acharAHora(HORA_POR_CONFERIR, as('20:00'), 0), as('01:50', '2026-09-09'), as('20:00'))
/**
 * The provisional hour resumes 30 seconds after the last one followed: apagado(0) reads as
 * 01:50:30, so new work sorts after the old.
 */
const perdido = seguirAHora(certo, apagado(0), as('20:00'))

test('sem hora, o que se faz fica por ordem depois do que já se fez, e vai com a certa quando o servidor a diz', () => {
  const antes = new Date(as('01:49', '2026-09-09')).toISOString()
  const iniciadaEm = agora(perdido, apagado(30))
  const andou = seguirAHora(perdido, apagado(60), as('20:00'))
  const passou = agora(andou, apagado(60))
  expect([iniciadaEm, passou]).toEqual(['2026-09-09T02:20:30.000Z', '2026-09-09T02:50:30.000Z'])

  // São 03:50 quando volta o sinal, 80 minutos depois de ligar.
  const achou = acharAHora(andou, apagado(80), as('03:50', '2026-09-09') - apagado(80))
  expect(agora(achou, apagado(80))).toBe('2026-09-09T03:50:00.000Z')
  const passagens = { $m: 'unir', v: [{ em: passou }] }
  const escrita = ronda({ antes, iniciadaEm, passagens, nome: '2026' })
  // The phone came back on at 02:30, so apagado(30) was really 03:00 and 02:20:30 gains 39.5
  // minutes. That crosses midnight at UTC-3, which moves data to the 9th. antes predates the loss
  // and '2026' is no instant, so both stay.
  expect(comAHoraCerta(escrita, achou.porAcertar)).toEqual({
    ...escrita,
    dados: {
      ...{ antes, nome: '2026', data: '2026-09-09', iniciadaEm: '2026-09-09T03:00:00.000Z' },
      passagens: { $m: 'unir', v: [{ em: '2026-09-09T03:30:00.000Z' }] },
    },
  })
})

test('acertado à mão antes de haver sinal, já não se sabe o que faltava, e diz-se', () => {
  const iniciadaEm = agora(perdido, apagado(10))
  const andou = seguirAHora(perdido, apagado(15), as('20:00'))
  const acertado = seguirAHora(andou, as('02:50', '2026-09-09'), as('20:00'))
  expect(acertado).toMatchObject({ desvioMs: 0, ultima: as('02:50', '2026-09-09') })
  expect(acertado.perdidaDesde).toBeUndefined()
  const escrita = ronda({ iniciadaEm })
  // Setting the clock by hand reveals no offset for the earlier hours, so iniciadaEm and data stay
  // and the round is flagged instead.
  expect(comAHoraCerta(escrita, acertado.porAcertar)).toMatchObject({
    dados: {
      iniciadaEm,
      data: '2026-09-08',
      paraConferir: { $m: 'unir', v: [expect.stringContaining('aproximadas')] },
    },
  })
  const fora = { ...escrita, caminho: 'orgs/alfa/despesas_campo/d1' }
  expect(comAHoraCerta(fora, acertado.porAcertar)).toEqual(fora)
})

test('a batida feita logo depois de se acertar a hora fica como se bateu', () => {
  const andou = seguirAHora(perdido, apagado(4), as('20:00'))
  const { porAcertar } = seguirAHora(andou, as('01:51', '2026-09-09'), as('20:00'))
  const batida = { ...ronda({ data: '2026-09-09T01:52:00.000Z' }), caminho: 'orgs/alfa/pontos/b1' }
  // 01:52 lies within the provisional hours already used, 01:50:30 to 01:54:30, yet it was read
  // after the clock was set, so it must stay untouched.
  expect(comAHoraCerta(batida, porAcertar)).toEqual(batida)
})

test('apagado duas vezes, só se sabe o que falta ao que se fez desde a segunda, e o resto diz-se', () => {
  const [primeira, andou] = [agora(perdido, apagado(3)), seguirAHora(perdido, apagado(4), as('20:00'))]
  const outraVez = seguirAHora(andou, apagado(1), as('20:00'))
  const segunda = agora(outraVez, apagado(2))
  expect(segunda > primeira).toBe(true)
  const { porAcertar } = acharAHora(outraVez, apagado(11), as('03:50', '2026-09-09') - apagado(11))
  // Minute 11 of the second start is 03:50, so its minute 2 is 03:41. Nothing ties the first start
  // to that offset: primeira stays and the round is flagged.
  expect(comAHoraCerta(ronda({ iniciadaEm: primeira, finalizadaEm: segunda }), porAcertar)).toMatchObject({
    dados: {
      ...{ iniciadaEm: primeira, finalizadaEm: '2026-09-09T03:41:00.000Z' },
      paraConferir: { v: [expect.stringContaining('aproximadas')] },
    },
  })
})

test('apagado outra vez depois de ter achado a hora, não julga que voltou o dia da primeira', () => {
  const achou = acharAHora(perdido, apagado(80), as('03:50', '2026-09-09') - apagado(80))
  const doisDiasDepois = seguirAHora(achou, apagado(80 + 2 * 24 * 60), as('03:50', '2026-09-09'))
  expect(doisDiasDepois).toMatchObject({ ultima: as('03:50', '2026-09-11') })
  // With the old offset, minute 90 would read 04:00 on the 9th, still later than the 03:50 passed
  // as third argument. The loss has to show against the last hour followed, on the 11th.
  const outraVez = seguirAHora(doisDiasDepois, apagado(90), as('03:50', '2026-09-09'))
  expect(outraVez.perdidaDesde).toBe(as('03:50', '2026-09-11') + SEGUIR_A_HORA_MS)
})

test('quem saiu da conta sem sinal, e deu o telefone a outro, ainda acerta o que nele deixou', () => {
  const achou = acharAHora(perdido, apagado(80), as('03:50', '2026-09-09') - apagado(80))
  const [doOutro, depois] = acertarAConta(achou, 'outro')
  const [dele, noFim] = acertarAConta(depois, 'ele')
  // One account taking the correction leaves it for the next, marked with who already used it;
  // asking again for the same account yields nothing.
  expect(dele).toEqual(doOutro.map(horas => ({ ...horas, acertadasPor: ['outro'] })))
  expect(dele).toHaveLength(1)
  expect(acertarAConta(noFim, 'ele')[0]).toEqual([])
})

test('um relógio errado que não voltou no tempo continua como estava, e quem o acerta deixa-o certo', () => {
  const adiantado = acharAHora(HORA_POR_CONFERIR, as('13:00'), -3 * 3_600_000)
  expect(seguirAHora(adiantado, as('15:00'), as('10:00'))).toMatchObject({ ultima: as('12:00'), porAcertar: [] })
  // The old offset would turn 12:00 into 09:00, before the 11:00 passed in, so it is dropped and
  // the reading stands.
  expect(seguirAHora(adiantado, as('12:00'), as('11:00'))).toMatchObject({ desvioMs: 0, ultima: as('12:00') })
})
