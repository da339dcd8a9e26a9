/*
 * Builds a November in which two docks lose their clocks for a week, then tries to close the
 * payroll and checks the questions that come back. Top-level code writes posts, devices, people,
 * schedules and punches, then two clock episodes and one patrol; the test itself only moves the
 * date and reads the refusal. An absence here is simply a punch left unwritten, so the expected
 * texts depend on that setup.
 */
import { expect, test } from 'vitest'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { abrirCasa } from './paraTestes'

/*
 * Na segunda, dia 9, a chuva afoga os relógios de duas docas. O da Doca 1 volta na outra segunda; o da Doca 2 desativa-se logo na terça, e
 * o novo chega também na outra segunda. Na Doca 3 o relógio anda bem, mas Caio, um dia, só fez a ronda. Ninguém digita o papel.
 */

const casa = await abrirCasa('2026-11-01')
const { gravar, banco, raiz } = casa
const SEMANA = { de: '2026-11-09', ate: '2026-11-13' }
const FERIADOS = ['2026-11-02', '2026-11-20']
/**
 * Weekdays 0 and 6 both leave remainder 0, so weekends drop out along with the two holidays.
 */
const uteis = diasDoMes('2026-11').filter(dia => diaDaSemana(dia) % 6 > 0 && !FERIADOS.includes(dia))
const naSemana = (dia: Dia) => dia >= SEMANA.de && dia <= SEMANA.ate

await gravar('empresas/e', { nome: 'Alfa', cnpj: '11222333000181' })
for (const [i, nome] of ['Ana', 'Bia', 'Caio'].entries()) {
  const [id, posto] = [nome.toLowerCase(), `doca${i + 1}`]
  const contrato = { cargo: 'Porteiro', empresaId: 'e', vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 3000_00 }
  await gravar(`postos/${posto}`, { nome: `Doca ${i + 1}`, clienteId: 'c', regimeEscala: 'escala' })
  await gravar(`dispositivos/${posto}`, { postoId: posto, ativo: i !== 1 })
  await gravar(`funcionarios/${id}`, {
    nome,
    status: 'Ativo',
    admissao: '2026-11-01',
    pontoDesde: '2026-11-01',
    ...contrato,
  })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: posto, status: 'Ativo', ...jornada })
  const lote = banco.semGatilhos().lote()
  // Ana and Bia miss the 9th to the 13th and also the 25th, when punches are flowing again: that
  // last absence must stay out of the question. Caio misses only the 10th.
  const faltou = (dia: Dia) => (nome === 'Caio' ? dia === '2026-11-10' : naSemana(dia) || dia === '2026-11-25')
  for (const dia of uteis.filter(dia => !faltou(dia)))
    for (const batida of batidasDoTexto('E08:00 A12:00 R13:00 S17:00', dia))
      lote.gravar(`${raiz}/pontos/${id}${dia}${batida.id}`, {
        ...{ ...batida, funcionarioId: id, postoId: posto },
        dispositivoId: nome === 'Bia' && dia > SEMANA.ate ? 'novo' : posto,
      })
  await banco.semGatilhos().escrever(lote)
}
const as = (dia: Dia, hora: number) => instanteDoDia(dia, hora * 60)
const parada = { tipo: 'sem_sinal', desdeMs: as('2026-11-09', 5), abertoEmMs: as('2026-11-09', 6) }
const voltouEmMs = as('2026-11-16', 7)
// The signal returns at 07:00 on the 16th, an hour before the shift, so that day has its punches.
await gravar('relogios_episodios/1', { ...parada, dispositivoId: 'doca1', voltouEmMs, fechadoEmMs: voltouEmMs })
// This episode closes on the 10th by deactivation and has no voltouEmMs, yet the 11th to the 13th
// are still expected in the question. The new clock shows up only through Bia's punches from
// 'novo', starting on the 16th.
await gravar('relogios_episodios/2', {
  ...{ ...parada, dispositivoId: 'doca2' },
  ...{ fechadoEmMs: as('2026-11-10', 9), motivoFechamento: 'desativado' },
})
const ronda = {
  funcionarioId: 'caio',
  postoId: 'doca3',
  autenticacao: 'facial',
  status: 'concluida',
  data: '2026-11-10',
}
await gravar('rondas_execucoes/r', { ...ronda, iniciadaEm: paraISO(as('2026-11-10', 8)) })

test('fechar pergunta por todos os dias em que só o silêncio do relógio diz que alguém faltou, e só por esses', async () => {
  casa.em('2026-12-01')
  // Closing is expected to reject; the catch turns that rejection into its list of ressalvas.
  const perguntas = await casa.fecharFolha('2026-11', 'e', '2026-12-04').catch(erro => erro.details.ressalvas)
  const dias = '09/11, 10/11, 11/11, 12/11, 13/11'
  // Further questions are tolerated, but these two must match whole, so a 25/11 in either dock's
  // list would fail.
  expect(perguntas.map(({ texto }: { texto: string }) => texto)).toEqual(
    expect.arrayContaining([
      `Com falta num dia em que o relógio do posto estava sem sinal: Ana, Bia, em Doca 1 (${dias}) e Doca 2 (${dias}). Se trabalharam, digite as batidas antes de fechar.`,
      'Com falta num dia em que a pessoa começou uma ronda: Caio, em Doca 3 (10/11). Se trabalhou, digite as batidas antes de fechar.',
    ]),
  )
})
