/*
 * Checks two things the portal tells a person about their month: how the days are counted in the
 * explanation, and which names the punches carry. The first test runs the real monthly
 * calculation; the second feeds diasDoPonto a hand-made result.
 */
import { expect, test } from 'vitest'
import { NOMES_PADRAO_DOS_BOTOES } from '@/ponto/aparencia/nomesDosBotoes'
import type { FrequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { apurarMes, batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { diasDoPonto, totaisDoPonto } from './pontoDoMes'

test('o dia em que se chegou atrasado também é um dia trabalhado', () => {
  // Two worked days, the second starting half an hour after the 08:00 of the schedule, so it must
  // count both as worked and as late.
  const batidas = [batidasDoTexto('E08:00 S17:00'), batidasDoTexto('E08:30 S17:00', '2026-03-11')].flat()
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', admissao: '2026-03-10' }
  const freq = apurarMes({ mes: '2026-03', batidas, jornada, agora: new Date('2026-03-12T02:00Z') })
  // The whole list is compared, so the rows with a zero count must be absent. The number of days
  // off is left open.
  expect(totaisDoPonto({ freq } as FrequenciaDaPessoa).entenda.linhas).toEqual([
    { rotulo: 'Dias trabalhados', valor: '2' },
    { rotulo: 'Atrasos', valor: '1' },
    { rotulo: 'Folgas', valor: expect.any(String) },
  ])
})

test('a pessoa lê as batidas com os nomes dos botões que a empresa deu', () => {
  const dia = '2026-03-10'
  const meusPontos = batidasDoTexto('E08:00 A12:00 R13:00 S17:00', dia)
  // Holds just what diasDoPonto reads, hence the cast. Without an escala, the planned hours come
  // out null before any schedule is looked up.
  const frequencia = {
    freq: { dias: [{ data: dia, status: 'trabalhado' }], diasComBatidaFaltando: [] },
    turnosBatidos: [{ dia, marks: meusPontos }],
    meusPontos,
    calendario: { nomes: new Map() },
  } as unknown as FrequenciaDaPessoa
  // The exit button keeps its default name, so 'Saída' in the result shows that renaming some
  // buttons leaves the others alone.
  const nomes = { ...NOMES_PADRAO_DOS_BOTOES, entrada: 'Cheguei', saidaDia: 'Café', voltaDia: 'Voltei' }
  expect(diasDoPonto(frequencia, dia, nomes)[0]!.marcas.map(({ tipo }) => tipo)).toEqual([
    'Cheguei',
    'Café',
    'Voltei',
    'Saída',
  ])
})
