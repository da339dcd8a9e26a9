import { expect, it } from 'vitest'
import { lerExecucaoVisita, lerRotaDeVisita } from './leitura'
import { rotasDoDia } from './rotasDoDia'
import { comAsParadasNovas, fechaSozinha, memoriaNova, seguirPosicao } from './seguirPosicao'
import type { ExecucaoVisita, VisitaAoPosto } from './visitaEstado'

const METRO = 1 / 111_320
const INICIO = Date.parse('2026-11-30T12:00:00Z')
const emMinutos = (minutos: number) => INICIO + minutos * 60_000
const iso = (minutos: number) => new Date(emMinutos(minutos)).toISOString()

const rota = lerRotaDeVisita({
  id: 'r1',
  paradas: [
    { postoId: 'a', postoNome: 'Portaria', lat: 0.1, lng: 0.1, raioM: 100, ordem: 1, clienteId: 'c1' },
    { postoId: 'b', postoNome: 'Doca', lat: 0.2, lng: 0.2, raioM: 100, ordem: 2, clienteId: 'c2' },
  ],
  permanenciaMinMin: 10,
})
const vazia = (postoId: string): VisitaAoPosto => ({ postoId, chegadaEm: null, saidaEm: null, obrigacoes: [] })
const execucaoCom = (resto: object): ExecucaoVisita =>
  lerExecucaoVisita({ id: 'v', rotaId: 'r1', status: 'em_andamento', visitas: [vazia('a'), vazia('b')], ...resto })

/** A tantos metros do posto "a". */
const a = (metros: number, precisaoM = 10) => ({ lat: 0.1 + metros * METRO, lng: 0.1, precisaoM })

it('avisa da chegada uma vez em cada vinda, e a beirada da cerca não tira ninguém do posto', () => {
  const memoria = memoriaNova()
  const execucao = execucaoCom({})
  const chegou = (metros: number, minuto: number) =>
    seguirPosicao(memoria, { execucao, rota, posicao: a(metros), agora: emMinutos(minuto) }).chegouA.map(p => p.postoId)
  expect([chegou(400, 0), chegou(105, 1), chegou(20, 2), chegou(130, 3), chegou(20, 4)]).toEqual([
    [],
    ['a'],
    [],
    [],
    ['a'],
  ])

  const noPosto = execucaoCom({ visitas: [{ ...vazia('a'), chegadaEm: iso(0) }, vazia('b')] })
  const saiu = (metros: number, precisaoM?: number) =>
    !!seguirPosicao(memoria, { execucao: noPosto, rota, posicao: a(metros, precisaoM), agora: emMinutos(5) }).visitas
  expect([saiu(140), saiu(300, 200), saiu(170)]).toEqual([false, false, true])
})

it('quem sai antes do mínimo é avisado, e a saída fica registrada', () => {
  const execucao = execucaoCom({ visitas: [{ ...vazia('a'), chegadaEm: iso(0) }, vazia('b')] })
  const efeito = seguirPosicao(memoriaNova(), { execucao, rota, posicao: a(300), agora: emMinutos(3) })
  expect(efeito.relampagos).toEqual([{ postoNome: 'Portaria', minutos: 3 }])
  expect(efeito.visitas?.[0]).toMatchObject({
    saidaEm: iso(3),
    ultimoSinalNoLocalEm: iso(0),
    saidaGeo: { distM: 300, precisaoM: 10 },
  })
})

it('depois de uma falha de sinal, vale a última vez em que se soube que ele lá estava', () => {
  const memoria = memoriaNova()
  const execucao = execucaoCom({ visitas: [{ ...vazia('a'), chegadaEm: iso(0) }, vazia('b')] })
  const ler = (metros: number, minuto: number) =>
    seguirPosicao(memoria, { execucao, rota, posicao: a(metros), agora: emMinutos(minuto) })
  ler(10, 1)
  ler(10, 3)
  ler(10, 12)
  expect(ler(400, 14).visitas?.[0]).toMatchObject({ saidaEm: iso(14), ultimoSinalNoLocalEm: iso(3) })
})

it('a trilha ganha um ponto de cada vez, mesmo depois de recarregar a página', () => {
  const memoria = memoriaNova()
  const execucao = execucaoCom({ trilha: [{ lat: 0.1, lng: 0.1, em: iso(0) }] })
  const pontos = [0.5, 1, 1.5, 2, 3].map(
    minuto => seguirPosicao(memoria, { execucao, rota, posicao: a(400), agora: emMinutos(minuto) }).ponto?.em,
  )
  expect(pontos).toEqual([undefined, undefined, iso(1.5), undefined, iso(3)])
})

it('o posto que a base acrescenta segura a rota até ser visitado', () => {
  const feita = {
    ...vazia('a'),
    chegadaEm: iso(0),
    saidaEm: iso(20),
    resumo: 'Em ordem',
    assinaturaResponsavel: { nome: 'Ana', cargo: null, dataUrl: 'f', em: iso(9) },
  }
  const soUm = execucaoCom({ visitas: [feita], clientesIds: ['c1'] })
  expect(fechaSozinha(soUm, false)).toBe(true)
  expect(fechaSozinha(soUm, true)).toBe(false)
  const comOutro = comAsParadasNovas(soUm, rota)
  expect(comOutro).toMatchObject({
    visitas: [{ postoId: 'a' }, { postoId: 'b', chegadaEm: null }],
    clientesIds: ['c1', 'c2'],
  })
  expect(fechaSozinha(comOutro, false)).toBe(false)
})

it('a rota que passou da meia-noite continua à vista, ao lado da de hoje', () => {
  const deOntem = execucaoCom({ id: 'ontem', data: '2026-11-29', iniciadaEm: '2026-11-30T01:00:00Z' })
  const fechada = execucaoCom({ id: 'velha', data: '2026-11-28', status: 'concluida' })
  const toda = { ...rota, data: '2026-11-01', diasSemana: [0, 1, 2, 3, 4, 5, 6] }
  const ids = (dia: string) =>
    rotasDoDia([toda], [fechada, deOntem], dia).map(({ rota: { id }, execucao }) => [id, execucao?.id ?? null])
  expect(ids('2026-11-29')).toEqual([['r1', 'ontem']])
  expect(ids('2026-11-30')).toEqual([
    ['r1', 'ontem'],
    ['r1', null],
  ])
  // A rota foi apagada: o que se começou ainda se encerra, e se acaba onde a execução diz os postos.
  expect(rotasDoDia([], [deOntem], '2026-11-30')).toMatchObject([{ execucao: { id: 'ontem' }, rota: { paradas: [] } }])
  const { paradas } = rota
  expect(rotasDoDia([], [{ ...deOntem, paradas }], '2026-11-30')).toMatchObject([{ rota: { paradas } }])
  // Começada de novo noutro telefone, a primeira não desaparece.
  const outraVez = execucaoCom({ id: 'de novo', data: '2026-11-29', iniciadaEm: '2026-11-30T02:00:00Z' })
  const doDia = rotasDoDia([toda], [outraVez, deOntem], '2026-11-29')
  expect(doDia.map(({ execucao }) => execucao?.id)).toEqual(['ontem', 'de novo'])
})
