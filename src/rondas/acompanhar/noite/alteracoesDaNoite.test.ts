/*
 * Checks that something found during a round lands on the paper of one night, that the button's
 * count agrees with that paper, and that a volta recorded twice appears once. The fixtures are
 * partial objects cast to the full types, so a new field read by the code under test has to be
 * added to them.
 */
import { expect, test } from 'vitest'
import type { AlteracaoDaRonda, Ronda } from '../../tipos'
import type { RondaSemTrilha } from '../rondaSemTrilha'
import { alteracoesDaNoite, quantasAlteracoes } from './alteracoesDaNoite'

/**
 * Writes the hour at a fixed -03:00 offset and converts it to UTC: `as(13, '02:00')` gives 05:00Z
 * on the 13th. The day needs two digits to form a valid date.
 */
const as = (dia: number, hora: string) => new Date(`2026-11-${dia}T${hora}:00-03:00`).toISOString()
const base = (inicio: string, fim: string) =>
  ({ id: 'r', tipo: 'permanencia', janelasBase: [{ id: 'j', inicio, fim, pontoIds: [] }] }) as unknown as Ronda
/** Aberta no dia 10, e ainda por fechar. */
const servico = { id: 's', rondaId: 'r', data: '2026-11-10', iniciadaEm: as(10, '06:50'), finalizadaEm: null }

// The last column is the night expected. At 02:00 on the 13th, the 20:00 to 06:00 window begun on
// the 12th is still open, so the night is the 12th. At 14:20 no window fits and the round's
// `data`, the 10th, is neither that day nor the one before, so the 13th remains.
test.each([
  ['num posto de 24 horas, dias depois de a ronda começar', base('00:00', '00:00'), as(13, '14:20'), [13]],
  ['de madrugada, na janela da véspera', base('20:00', '06:00'), as(13, '02:00'), [12]],
  ['fora das janelas, no próprio dia', base('20:00', '06:00'), as(13, '14:20'), [13]],
])('a alteração está num papel só: %s', (_, ronda, em, noites) => {
  const alteracoes = [{ execucaoId: 's', data: servico.data, em }] as AlteracaoDaRonda[]
  const papel = (dia: number) =>
    alteracoesDaNoite(
      ronda,
      `2026-11-${dia}`,
      { execucoes: [servico as RondaSemTrilha], alteracoes },
      Date.parse(as(15, '12:00')),
    )
  // Going through five days also proves that the finding is missing from the other four.
  expect([10, 11, 12, 13, 14].filter(dia => papel(dia).alteracoes.length)).toEqual(noites)
  // O botão que o abre conta as mesmas, sem ler as fotos.
  const contadas = [{ ...servico, alteracoes: [{ id: 'a', em, data: servico.data }] } as RondaSemTrilha]
  const noBotao = (dia: number) => quantasAlteracoes(ronda, `2026-11-${dia}`, contadas, Date.parse(as(15, '12:00')))
  // A count of 0 is falsy, so `filter` keeps the days with something to show.
  expect([10, 11, 12, 13, 14].filter(noBotao)).toEqual(noites)
  // A ronda em que se achou também está lá.
  expect(papel(noites[0]!).execucoes).toHaveLength(1)
})

test('a volta que começou sozinha num telefone, e que alguém fez com outro, está uma vez só no papel', () => {
  const percurso = { id: 'r', tipo: 'percurso', horarios: ['08:00'] } as unknown as Ronda
  const daVolta = { rondaId: 'r', data: '2026-11-10', hora: '08:00', passagens: [], finalizadaEm: as(10, '09:10') }
  const justificativa = 'Encerrada automaticamente: a duração prevista da ronda terminou.'
  const sozinha = {
    id: 'sozinha',
    inicioAutomatico: true,
    status: 'incompleta',
    justificativa,
    iniciadaEm: as(10, '08:00'),
  }
  const aMao = { id: 'a-mao', status: 'concluida', iniciadaEm: as(10, '08:03') }
  // Both share round, day and hour, and start three minutes apart; the one started by hand is
  // expected to remain.
  const execucoes = [sozinha, aMao].map(uma => ({ ...daVolta, ...uma }) as unknown as RondaSemTrilha)
  const papel = alteracoesDaNoite(percurso, '2026-11-10', { execucoes, alteracoes: [] }, Date.parse(as(11, '12:00')))
  expect(papel.execucoes.map(({ id }) => id)).toEqual(['a-mao'])
})
