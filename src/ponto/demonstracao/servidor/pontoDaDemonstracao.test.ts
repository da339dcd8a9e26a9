/*
 * Runs the pontoDaDemonstracao routine on a test server at faked hours and checks which punches it
 * adds. Two organisations get the same employee, post, schedule and one old punch. The server's
 * demonstracao flag decides whether the demonstration organisation gains new punches, while 'alfa'
 * must end with the single one it began with. The runs share one database, so each expectation
 * builds on the run before it.
 */
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, test, vi } from 'vitest'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import type { Ponto } from '../../tipos'

afterEach(() => void vi.useRealTimers())

const FICHA = {
  nome: 'Ana Prado',
  cargo: 'Porteiro',
  status: 'Ativo',
  admissao: '2026-01-05',
  pontoDesde: '2026-12-01',
}
const LOTACAO = { funcionarioId: 'pessoa-001', postoId: 'p', status: 'Ativo', tipoJornada: '5x2', intervaloMin: 60 }

test.each([
  ['continua a bater o ponto', true, 4],
  ['fica parada onde não a querem', false, 0],
])('a demonstração %s, e mais ninguém', async (_, demonstracao, porDia) => {
  const servidor = await abrirServidorDeTeste({ demonstracao })
  const banco = servidor.banco.semGatilhos()
  for (const ambiente of [AMBIENTE_DE_DEMONSTRACAO, 'alfa']) {
    const raiz = `orgs/${ambiente}`
    await banco.mesclar(raiz, { nome: ambiente })
    await banco.gravar(`${raiz}/funcionarios/pessoa-001`, FICHA)
    await banco.gravar(`${raiz}/postos/p`, { nome: 'Doca', clienteId: 'c', status: 'Ativo' })
    await banco.gravar(`${raiz}/escalas/l`, { ...LOTACAO, horaEntrada: '08:00', horaSaida: '17:00' })
    const antiga = { funcionarioId: 'pessoa-001', dispositivoId: 'cel-exemplo-c', nsr: 70, demo: true, tipo: 'Saída' }
    await banco.gravar(`${raiz}/pontos/antiga`, { ...antiga, data: '2026-12-18T20:00:00.000Z' })
  }
  const batidas = () => banco.buscar<Ponto>(`orgs/${AMBIENTE_DE_DEMONSTRACAO}/pontos`, { ordem: [['data', 'asc']] })
  const rodarEm = async (hora: string) => {
    // Fakes Date alone, so real timers still work for the server's asynchronous calls.
    vi.useFakeTimers({ now: new Date(`${hora}-03:00`), toFake: ['Date'] })
    await servidor.rotinas.rodar('pontoDaDemonstracao')
    // Drops 'antiga', the earliest by date, leaving just what the routine wrote.
    return (await batidas()).slice(1)
  }

  // Dez dias parado: só se recuperam os três últimos.
  const terca = await rodarEm('2026-12-29T19:00:00')
  // The last three days are 27 to 29 December; the 27th is a Sunday, so a 5x2 schedule gives 2
  // days of 4 punches.
  expect(terca.map(({ tipo }) => tipo)).toEqual(
    Array.from({ length: 2 }, () => ['Entrada', 'Saída Almoço', 'Retorno Almoço', 'Saída'].slice(0, porDia)).flat(),
  )
  // Numbering follows on from the old punch's nsr 70: 71, 72 and so on.
  expect(terca.map(({ nsr }) => nsr)).toEqual(terca.map((_, i) => 71 + i))
  expect(await rodarEm('2026-12-29T19:15:00')).toEqual(terca)
  expect(await rodarEm('2026-12-30T19:00:00')).toHaveLength(terca.length + porDia)
  expect(await banco.contar('orgs/alfa/pontos')).toBe(1)
  await servidor.fechar()
})
