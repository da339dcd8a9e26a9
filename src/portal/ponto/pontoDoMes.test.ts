import { expect, test } from 'vitest'
import { apurarMes } from '@/ponto/frequencia/apurarMes'
import type { FrequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { totaisDoPonto } from './pontoDoMes'

test('o dia em que se chegou atrasado também é um dia trabalhado', () => {
  const batidas = [batidasDoTexto('E08:00 S17:00'), batidasDoTexto('E08:30 S17:00', '2026-03-11')].flat()
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', admissao: '2026-03-10' }
  const freq = apurarMes(batidas, [], 2026, 3, jornada, {}, undefined, undefined, new Date('2026-03-12T02:00Z'))
  expect(totaisDoPonto({ freq } as FrequenciaDaPessoa).entenda.linhas).toEqual([
    { rotulo: 'Dias trabalhados', valor: '2' },
    { rotulo: 'Atrasos', valor: '1' },
    { rotulo: 'Folgas', valor: expect.any(String) },
  ])
})
