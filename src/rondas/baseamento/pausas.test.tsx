// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { carimbarRegra } from '../fazer/rondaRegra'
import type { ExecucaoRonda, JanelaBase, Ronda } from '../tipos'
import { aderenciaDoBaseamento } from './aderencia'
import { BaseamentoDoDia } from './BaseamentoDoDia'
import { montarRelatorioDeRondas } from './papel/relatorioDeRondas'
import { contarNoite } from './resumoDaNoite'
import { NOME_DO_VEREDITO } from './textosDaAderencia'

// Each table case renders into the same document and freezes the clock. Without the unmount, the
// first list item found could belong to the previous case.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * The helper below writes this date and the next day out by hand, so both must change together.
 */
const DIA = '2024-03-04'
/** "12:00" é desse dia; "+03:00", da madrugada seguinte. */
const as = (hora: string) =>
  new Date(`2024-03-0${hora.startsWith('+') ? 5 : 4}T${hora.replace('+', '')}:00-03:00`).toISOString()
/**
 * Splitting an empty string gives one empty item. Dropping it lets '' mean no pauses or no visits.
 */
const horas = (vezes: string) => vezes.split(' ').filter(Boolean)

/** As horas em que esteve inativa, e as de quem lá esteve: "12:00-14:00 16:00-", a última ainda por acabar. */
function guarita([inicio = '', fim = '']: string[], paradas: string, presencas: string) {
  // The 90 decides the expected verdicts and reappears as "meta 90%" in the paper assertion.
  const janela: JanelaBase = { id: 'j', inicio, fim, pontoIds: ['p'], metaPct: 90 }
  const ronda: Ronda = {
    id: 'r',
    nome: 'Guarita',
    tipo: 'permanencia',
    clienteId: 'c',
    postoId: 'p',
    funcionarioId: null,
    funcionarioNome: null,
    checkpoints: [{ id: 'p', nome: 'Guarita', lat: -22, lng: -43, raioM: 30, ordem: 1 }],
    janelasBase: [janela],
    pausas: horas(paradas).map(vez => {
      // "12:00-" splits into "12:00" and an empty string, which becomes a null end: the pause is
      // still open.
      const [de = '', ate] = vez.split('-')
      return { de: as(de), ate: ate ? as(ate) : null }
    }),
  }
  const execucoes = horas(presencas).map((vez): ExecucaoRonda => {
    // Unlike a pause, a visit needs both ends, since an empty hour makes an invalid date and
    // toISOString throws. "23:00-+06:00" runs from 02:00 to 09:00 UTC on the 5th.
    const [em = '', ate = ''] = vez.split('-').map(as)
    // One reading on the checkpoint's exact coordinates, stretched from arrival to departure,
    // stands for the whole visit. The cast silences the compiler if a required field is absent
    // here.
    return {
      id: vez,
      rondaId: 'r',
      rondaNome: 'Guarita',
      clienteId: 'c',
      data: DIA,
      iniciadaEm: em,
      finalizadaEm: ate,
      status: 'concluida',
      passagens: [],
      trilha: [{ lat: -22, lng: -43, em, ate }],
      ultimaPosicao: null,
      totalCheckpoints: 0,
      regra: carimbarRegra(ronda, em),
    } as unknown as ExecucaoRonda
  })
  return { ronda, execucoes }
}

test('a base parada às seis ainda pode voltar antes das sete, e o e-mail espera por ela', () => {
  const { ronda, execucoes } = guarita(['19:00', '07:00'], '+05:00-', '19:00-+05:00')
  // Mapping to a list also checks that exactly one night is counted, so a paused base that
  // vanished would fail too.
  const acabou = (hora: string) => contarNoite(ronda, execucoes, DIA, Date.parse(as(hora))).map(noite => noite.acabou)
  expect([acabou('+06:10'), acabou('+07:10')]).toEqual([[false], [true]])
})

const DE_DIA = ['07:00', '19:00']
const DE_NOITE = ['22:00', '06:00']
const CUMPRIU = 'Cumpriu'
const NAO = 'Não cumpriu'
// The columns are the window, pauses, visits and what is expected; null means no output may
// mention the night. The percentage covers only the expected hours: with 07:00–12:00 and
// 14:00–19:00 active and only the first attended, 5 of 10 hours give 50.
test.each<[string, string[], string, string, [horas: string, pct: number, veredito: string] | null]>([
  ['fechou a meio', DE_DIA, '12:00-', '07:00-12:00', ['das 07:00 às 12:00', 100, CUMPRIU]],
  ['fechou, e quem lá estava ficou', DE_DIA, '12:00-', '07:00-19:00', ['das 07:00 às 12:00', 100, CUMPRIU]],
  ['é de 24 horas e fechou às dez', ['07:00', '07:00'], '10:00-', '07:00-10:00', ['das 07:00 às 10:00', 100, CUMPRIU]],
  [
    'parou duas vezes',
    DE_DIA,
    '09:00-10:00 12:00-14:00',
    '07:00-09:00 10:00-12:00 14:00-19:00',
    ['das 07:00 às 09:00, das 10:00 às 12:00 e das 14:00 às 19:00', 100, CUMPRIU],
  ],
  [
    'reabriu, e ninguém voltou',
    DE_DIA,
    '12:00-14:00',
    '07:00-12:00',
    ['das 07:00 às 12:00 e das 14:00 às 19:00', 50, NAO],
  ],
  ['só se ligou às 23:00', DE_NOITE, '20:00-23:00', '23:00-+06:00', ['das 23:00 às 06:00', 100, CUMPRIU]],
  ['só se ligou às 23:00, sem ninguém', DE_NOITE, '20:00-23:00', '', ['das 23:00 às 06:00', 0, NAO]],
  [
    'parou dos dois lados da meia-noite',
    DE_NOITE,
    '23:00-23:30 +02:00-+03:00',
    '22:00-+06:00',
    ['das 22:00 às 23:00, das 23:30 às 02:00 e das 03:00 às 06:00', 100, CUMPRIU],
  ],
  ['logo se voltou a ligar', DE_DIA, '12:00-12:00', '07:00-19:00', ['das 07:00 às 19:00', 100, CUMPRIU]],
  ['fechou antes da janela e abriu depois', DE_DIA, '06:00-20:00', '', null],
  ['fechou pouco antes da janela', DE_NOITE, '21:55-', '14:00-21:56', null],
  ['já tinha fechado, e quem lá estava ficou', DE_NOITE, '17:00-', '14:00-22:40', ['das 22:00 às 22:40', 100, CUMPRIU]],
  [
    'já tinha fechado, e alguém lá foi duas vezes',
    DE_DIA,
    '06:00-',
    '08:00-09:00 15:00-16:00',
    ['das 08:00 às 09:00 e das 15:00 às 16:00', 100, CUMPRIU],
  ],
  ['só se ligou por engano, dois minutos', DE_DIA, '06:00-15:00 15:02-', '', null],
  ['fechou mal a janela abriu', DE_DIA, '07:10-', '', null],
])('da base que %s, o e-mail, o papel, a aderência e o portal dizem o mesmo', (_, janela, paradas, presencas, dito) => {
  // 09:00 the next morning is past the end of every window in the table, so verdicts are final.
  // The report builder receives no agoraMs, hence the frozen clock.
  const agoraMs = Date.parse(as('+09:00'))
  vi.useFakeTimers({ now: agoraMs })
  const { ronda, execucoes } = guarita(janela, paradas, presencas)
  const [periodo = '', pct, veredito = ''] = dito ?? []
  // "das 07:00 às 09:00, das 10:00 às 12:00" becomes "07:00–09:00, 10:00–12:00". This local
  // shadows the splitting helper only inside the test.
  const horas = periodo.replaceAll('das ', '').replaceAll(' às ', '–')
  // Only the first "d" is capitalised; later periods keep their lowercase "das".
  const aoCliente = `${periodo.replace('d', 'D')}: ${veredito.toUpperCase()}`

  const contadas = contarNoite(ronda, execucoes, DIA, agoraMs)
  expect(contadas.map(({ frases, janela: noPlacar }) => [frases[0], noPlacar.pct])).toEqual(
    dito ? [[`Guarita — ${aoCliente}, ${pct}% no ponto`, pct]] : [],
  )

  const { linhas } = aderenciaDoBaseamento({ periodo: { de: DIA, ate: DIA }, rondas: [ronda], execucoes, agoraMs })
  const noites = linhas.flatMap(({ noitesDoPeriodo }) => noitesDoPeriodo)
  expect(noites.map(noite => [noite.horas, noite.pct, NOME_DO_VEREDITO[noite.veredito]])).toEqual(
    dito ? [[horas, pct, veredito]] : [],
  )

  // The range is the starting day alone, yet windows ending on the 5th must still appear, dated
  // the 4th.
  const papel = montarRelatorioDeRondas({
    clienteId: 'c',
    clienteNome: 'Praça Um',
    postoNome: null,
    inicio: DIA,
    fim: DIA,
    horaDe: '00:00',
    horaAte: '23:59',
    rondas: [ronda],
    execucoes,
    layout: { empresa: 'Atalaia' },
    fundos: new Map(),
  })
  const noPapel = new DOMParser().parseFromString(papel, 'text/html').querySelector('.noite .linha')?.textContent
  const selo = veredito === CUMPRIU ? '✔' : '✖'
  // textContent joins neighbouring elements without spaces, so hours and percentage touch:
  // "07:00–12:00100% no ponto✔ meta 90%". A missing row yields undefined.
  expect(noPapel).toBe(dito ? `04/03/2024 · ${horas}${pct}% no ponto${selo} meta 90%` : undefined)

  render(<BaseamentoDoDia ronda={ronda} execucoes={execucoes} dataISO={DIA} agoraMs={agoraMs} />)
  // Period and verdict also touch here, so the ": " is removed: "Das 07:00 às 12:00CUMPRIU". With
  // no list item both sides are null.
  expect(screen.queryAllByRole('listitem')[0]?.textContent?.startsWith(aoCliente.replace(': ', '')) ?? null).toBe(
    dito && true,
  )
})
