/*
 * Checks that the example punches show what the attendance screens need, and that topping them up
 * later adds no duplicates. The first two tests read a company generated for a fixed day and pass
 * its collections to the real attendance code. The last one keeps a growing list of punches, calls
 * batidasQueFaltam at successive hours as a running demonstration would, and then looks at who
 * arrived, who left and who punched for themselves.
 */
import { empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { afterEach, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { Turno } from '@/escalas/tipos'
import { presencaAoVivo } from '../conferir/presenca/presencaAoVivo'
import { contarExcecoes, excecoesJornada } from '../frequencia/excecoes'
import type { Ponto } from '../tipos'
import { batidasQueFaltam } from './frequencia'

afterEach(() => void vi.useRealTimers())

// The two dates stretch the window that starts on the first day of the previous month: 29 days
// when today is 2026-03-01, 61 days when it is 2026-11-30.
test.each(['2026-03-01', '2026-11-30'])('em %s, os exemplos têm as seis exceções e os dois almoços', async hoje => {
  const acervo = await empresaGrande(1, hoje)
  const lotacoes = lotacaoAtivaPorPessoa(acervo('escalas'))
  const pessoas = acervo<Funcionario>('funcionarios').map(p => ({
    ...p,
    ...jornadaParaFrequencia(lotacoes.get(p.id), p),
  }))
  const de = `${mesAnterior(hoje.slice(0, 7))}-01`
  expect(
    contarExcecoes(excecoesJornada({ pontos: acervo<Ponto>('pontos'), pessoas, de, ate: hoje, hoje })),
  ).toHaveLength(6)
  expect(pessoas.some(({ almocoAutomatico }) => almocoAutomatico)).toBe(true)
  expect([...lotacoes.values()].some(({ almocoFixo }) => almocoFixo)).toBe(true)
})

test('às três da manhã também há quem se atrasou, quem falta e quem bateu longe do posto', async () => {
  const hoje = '2026-12-28'
  const agora = new Date(`${hoje}T03:10:00-03:00`)
  // Just Date is faked, because real timers must keep running for the awaited work to finish.
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const acervo = await empresaGrande(1, hoje)
  const pontos = acervo<Ponto>('pontos')
  const { geral } = presencaAoVivo({
    clientes: [],
    postos: acervo('postos'),
    funcionarios: acervo('funcionarios'),
    escalas: acervo('escalas'),
    ocorrencias: acervo('ocorrencias'),
    ajustes: acervo('frequencia_ajustes'),
    pontos,
    hoje,
    agora,
  })
  // At 03:10 the minute is 190, so plantaoDeAgora starts both shifts at 02:30. One person enters
  // 25 minutes late, at 02:55, and the other has no punch.
  expect(geral).toMatchObject({ chegaramAtrasados: 1, faltando: 1 })
  const deHoje = pontos.filter(({ data }) => data >= limitesDoPeriodo({ de: hoje, ate: hoje }).de)
  expect(deHoje.some(({ geolocalizacao }) => geolocalizacao === 'Fora do Raio')).toBe(true)
})

test('quem deixa a demonstração aberta na segunda às sete vê na terça às dez quase todos no posto, sem uma batida a mais', async () => {
  vi.useFakeTimers({ now: new Date('2027-01-04T07:00:00-03:00'), toFake: ['Date'] })
  const inicial = await empresaGrande(1, '2027-01-04')
  // Without the demo mark, batidasQueFaltam would take each stored punch for a visitor's own and
  // leave that person's day alone.
  const guardadas = inicial<Ponto>('pontos').map(ponto => ({ ...ponto, demo: true }))
  const pontos = [...guardadas]
  // Hands out the live pontos array, so each round sees what the earlier rounds added.
  const acervo = (<T>(colecao: string) => (colecao === 'pontos' ? pontos : inicial(colecao)) as T[]) as typeof inicial
  const ultima = () => Math.max(...pontos.map(({ data }) => Date.parse(data)))
  const ate = (hora: string) => {
    const novas = batidasQueFaltam(acervo, ultima(), Date.parse(`${hora}-03:00`))
    pontos.push(...novas.map(ponto => ({ ...ponto, demo: true })))
    return novas
  }
  // The gaps are uneven on purpose: a quarter of an hour, several hours and a whole night must all
  // fill up the same way.
  for (const hora of ['04T07:15:00', '04T12:00:00', '04T12:15:00', '04T19:30:00', '05T10:00:00']) ate(`2027-01-${hora}`)
  expect(new Set(pontos.map(({ id }) => id)).size).toBe(pontos.length)
  // A second run at the same instant finds every id already present.
  expect(ate('2027-01-05T10:00:00')).toEqual([])

  const { geral } = presencaAoVivo({
    clientes: [],
    postos: acervo('postos'),
    funcionarios: acervo('funcionarios'),
    escalas: acervo('escalas'),
    ocorrencias: acervo('ocorrencias'),
    ajustes: acervo('frequencia_ajustes'),
    ferias: acervo('ferias'),
    pontos,
    hoje: '2027-01-05',
    agora: new Date('2027-01-05T10:00:00-03:00'),
  })
  expect(geral.esperadosAteAgora).toBeGreaterThan(80)
  expect(geral.pct).toBeGreaterThan(90)

  // Quem cobre alguém não tem escala, e também chega a horas.
  const deReserva = acervo<Turno>('turnos').filter(
    ({ data, origem, horario = '' }) => data === '2027-01-05' && origem === 'avulso' && horario < '10',
  )
  // Keeps the next check from passing on an empty list.
  expect(deReserva.length).toBeGreaterThan(3)
  const chegou = ({ funcionarioId, horario = '' }: Turno) =>
    pontos.some(
      p =>
        p.funcionarioId === funcionarioId &&
        Math.abs(Date.parse(p.data) - Date.parse(`2027-01-05T${horario.slice(0, 5)}-03:00`)) < 10 * 60_000,
    )
  // Ten minutes is enough because a cover is drawn as exemplar, arriving from 9 minutes early to 4
  // late.
  expect(deReserva.filter(turno => !chegou(turno))).toEqual([])

  // Na segunda, quem entrou às sete também almoçou e saiu.
  const deSegunda = (tipo: string) =>
    pontos.filter(p => p.tipo === tipo && p.data > '2027-01-04T09' && p.data < '2027-01-05T02').length
  expect(deSegunda('Saída')).toBeGreaterThan(0.9 * deSegunda('Retorno Almoço'))

  // Quem experimenta bater o próprio ponto não ganha outro ao lado.
  const pessoa = pontos.find(p => p.tipo === 'Entrada' && p.data > '2027-01-05T09')!.funcionarioId
  // Removes this person's example punches of the day, leaving the unmarked visit at 07:20 local
  // time as the only one.
  const semEle = pontos.filter(p => p.funcionarioId !== pessoa || p.data < '2027-01-05')
  const visita = { id: 'da-visita', funcionarioId: pessoa, tipo: 'Entrada', data: '2027-01-05T10:20:00.000Z' } as Ponto
  const comVisita = (<T>(colecao: string) =>
    (colecao === 'pontos' ? [...semEle, visita] : inicial(colecao)) as T[]) as typeof inicial
  const tarde = batidasQueFaltam(comVisita, Date.parse(visita.data), Date.parse('2027-01-05T18:00:00-03:00'))
  expect(tarde.length).toBeGreaterThan(80)
  expect(tarde.filter(({ funcionarioId }) => funcionarioId === pessoa)).toEqual([])
})
