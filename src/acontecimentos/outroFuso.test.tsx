// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Turno } from '@/escalas/tipos'
import type { TipoDeBatida } from '@/ponto/tipos'

/*
 * Davi guarda uma portaria das 22:00 às 06:00, pelo relógio da parede, e fica sempre mais vinte minutos. Com o fuso de Manaus no
 * servidor, recebe lá o mesmo que o colega de São Paulo, e ninguém o dá por desaparecido.
 */

const NOITES = [
  ['2026-11-27', '2026-11-28'],
  ['2026-11-30', '2026-12-01'],
] as const

// The offset only turns wall times into instants. Both zones run the same steps and must meet the
// same expected values.
test.each([
  ['America/Sao_Paulo', '-03:00'],
  ['America/Manaus', '-04:00'],
])('em %s, quem chega à hora da parede', async (fuso, deslocamento) => {
  // O relógio do negócio lê-se uma vez, quando o código se carrega.
  vi.stubEnv('VITE_FUSO', fuso)
  // Without this the second case would get the modules already loaded for São Paulo. It is also
  // why the project's code is imported dynamically below the stub; the imports at the top of the
  // file are types, which load nothing, or test libraries.
  vi.resetModules()
  const { abrirCasa } = await import('./paraTestes')
  const { agoraEmISO } = await import('@/data/calendario/fuso')
  const { addItem } = await import('@/data/gravacao/itens')
  const { idDoTurno, presencaDoTurno } = await import('@/escalas/agenda/turno')
  const { idDoCelular } = await import('@/escalas/batidas/tiposDeBatida')
  const { Comprovante } = await import('@/ponto/bater/relogio/Comprovante')
  const { numerarBatida } = await import('@/ponto/bater/repp')

  const { folha, gravar, ler, rotina, servidor } = await abrirCasa('2026-11-27', 'Colaborador', {}, onTestFinished)
  const uid = servidor.uids.Colaborador
  await gravar(`usuarios/${uid}`, { funcionarioId: 'davi' })
  await gravar('empresas/e', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('postos/p', { nome: 'Portaria', clienteId: 'c', regimeEscala: 'escala' })
  await gravar('dispositivos/r', { postoId: 'p', ativo: true })
  const ficha = { nome: 'Davi', cargo: 'Vigia', status: 'Ativo', empresaId: 'e', vinculo: 'CLT - Prazo Indeterminado' }
  await gravar('funcionarios/davi', { ...ficha, admissao: '2026-11-27', salarioCentavos: 3000_00 })
  const jornada = { tipoJornada: '5x2', horaEntrada: '22:00', horaSaida: '06:00' }
  await gravar('escalas/davi', { funcionarioId: 'davi', postoId: 'p', status: 'Ativo', ...jornada })
  // The second night starts on the last day of November and ends in December, yet both nights must
  // be paid in the November payroll.
  for (const [data] of NOITES)
    await gravar(`turnos/${idDoTurno('p', data, 'davi')}`, {
      ...{ postoId: 'p', data, funcionarioId: 'davi', horario: '22:00–06:00' },
      ...{ estado: 'publicado', publicadoEm: '2026-11-26T12:00:00Z' },
    })

  // Sets the clock to the instant at which a wall in that zone shows the given time: 22:00 on the
  // 27th is 01:00 UTC on the 28th for São Paulo and 02:00 UTC for Manaus.
  const naParede = (dia: string, hora: string) => vi.setSystemTime(new Date(`${dia}T${hora}:00${deslocamento}`))
  // Runs the absence alarm at that moment and then reads the presence of both shifts, so a null
  // for each means that nobody was marked.
  async function presencas(dia: string, hora: string) {
    naParede(dia, hora)
    await rotina('alarmeDeFalta')
    return (await ler<Turno>('turnos')).map(presencaDoTurno)
  }
  // Takes the time of the punch from the simulated clock, waits for the triggers that follow the
  // write, and returns the text of the rendered receipt.
  async function bater(tipo: TipoDeBatida, dia: string, hora: string) {
    naParede(dia, hora)
    const quem = { funcionarioId: 'davi', funcionarioNome: 'Davi', postoId: 'p', dispositivoId: idDoCelular(uid) }
    const batida = await numerarBatida({ ...quem, tipo, data: agoraEmISO(), metodo: 'facial' }, [])
    await addItem('pontos', batida)
    await servidor.gatilhos.esperar()
    const comprovante = { ...batida, nome: 'Davi', cliente: 'Casa', pendente: true }
    const papel = { funcionarioId: 'davi', comprovante, nomeDaBatida: tipo, recado: '', aoSair: () => {} }
    return render(<Comprovante {...papel} />).container.textContent
  }

  for (const [noite, manha] of NOITES) {
    expect(await presencas(noite, '21:45')).toEqual([null, null])
    const comprovante = await bater('Entrada', noite, '22:00')
    expect(comprovante).toContain('22:00')
    expect(comprovante).toContain(noite.split('-').reverse().join('/'))
    // Forty-five minutes into the shift the alarm must stay quiet because of the entry punch. The
    // run at 21:45 covers the time before the shift begins.
    expect(await presencas(noite, '22:45')).toEqual([null, null])
    await bater('Saída', manha, '06:20')
  }
  naParede('2026-12-01', '09:00')
  // From 22:00 to 05:00 there are 420 minutes, which make 8 night hours of 52.5 minutes, hence 16
  // for two nights. That gives 60 minutes over the 7 clock hours, and with the 20 of staying late
  // each night adds 80, or 160 in all.
  const { r } = (await folha('2026-11')).pessoas[0]!
  // Duas noites: vinte minutos a mais em cada uma, e a hora que a noite reduzida dá.
  expect(r).toMatchObject({ descontoFaltas: 0, minutosHoraExtra: 160, horasNoturnasDePagamento: 16, liquido: 476_18 })
})
