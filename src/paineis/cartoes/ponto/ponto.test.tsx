// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import type { FunctionComponent } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Ponto } from '@/ponto/tipos'
import { noPainel } from '../../quadro/paraTestes'
import { presencaDeTeste } from '../paraTestes'
import { CartaoChegadaDeHoje } from './CartaoChegadaDeHoje'
import { CartaoChegandoAgora } from './CartaoChegandoAgora'
import { CartaoComoBateram } from './CartaoComoBateram'
import { CartaoEmPostoAgora } from './CartaoEmPostoAgora'
import { CartaoForaDaCerca } from './CartaoForaDaCerca'
import { CartaoTurnosAbertosDemais } from './CartaoTurnosAbertosDemais'

const lidas = vi.hoisted(() => ({ pontos: [] as object[] }))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  useColecaoConferida: () => ({ data: lidas.pontos, carregando: false, erro: null }),
}))
afterEach(cleanup)

type Contexto = Parameters<typeof noPainel>[0]
const ver = (Cartao: FunctionComponent, contexto: Contexto) =>
  render(noPainel(contexto, <Cartao />)).container.textContent!.replace(/\s+/g, ' ')

const ana = { id: 'ana', nome: 'Ana' }

const comTurno = (batidas: string, tipoJornada: string | undefined, hora: string): Contexto => ({
  funcionarios: [ana],
  escalas: [{ id: 'e', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', tipoJornada }] as never,
  postos: [{ id: 'p', nome: 'Doca' }] as never,
  aoVivo: presencaDeTeste({}),
  ocorrenciasDeHoje: [],
  batidas: new Map([['ana', batidasDoTexto(batidas)]]),
  agora: Date.parse(`2026-03-10T${hora}:00-03:00`),
})

test.each([
  ['E06:00', '1 pessoa em posto agora'],
  ['E06:00 A11:00', '1 pessoa em posto agora'],
  ['E06:00 A11:00 R12:00 S15:00', ''],
  ['S06:00', ''],
])('depois de %s: "%s"', (batidas, titulo) =>
  expect(ver(CartaoEmPostoAgora, comTurno(batidas, '6x1', '15:30'))).toMatch(titulo ? new RegExp(`^${titulo}`) : /^$/),
)

test('quem só vê alguns postos não conta quem está nos outros', () => {
  const contexto = comTurno('E06:00', '6x1', '15:30')
  expect(ver(CartaoEmPostoAgora, { ...contexto, apuraveis: [] } as Contexto)).toBe('')
})

// 6x1: 7h20 mais duas horas. Sem jornada que se conheça, 12 horas mais duas.
test.each([
  ['6x1', '15:20', ''],
  ['6x1', '15:21', 'aberto há 9h21 (entrou 06:00 · teto 9h20)'],
  [undefined, '20:00', ''],
  ['Escala da casa', '20:01', '1 sem tipo de jornada cadastrado, medido(s) pela mais longa'],
])('jornada %s, às %s: "%s"', (tipoJornada, hora, dito) => {
  const texto = ver(CartaoTurnosAbertosDemais, comTurno('E06:00', tipoJornada, hora))
  if (dito) expect(texto).toContain(dito)
  else expect(texto).toBe('')
})

const pessoa = (nome: string, status: string, atrasoMin = 0, horaEntrada = '') => ({
  funcionarioId: nome,
  nome,
  postoNome: 'Doca',
  status,
  atrasoMin,
  horaEntrada,
  previsto: { horaEntrada: nome === 'Sem hora' ? undefined : '08:00' },
})

test('a chegada: quem está de atestado não chegou na hora, e de cada atrasado se diz o que fez', () => {
  const pessoas = [
    pessoa('Ana', 'presente', 0, '08:00'),
    pessoa('Bia', 'atestado'),
    pessoa('Caio', 'atraso', 12, '08:12'),
    pessoa('Davi', 'atraso', 9),
    pessoa('Edu', 'falta', 90),
    pessoa('Sem hora', 'presente', 0, '08:00'),
  ]
  const texto = ver(CartaoChegadaDeHoje, { aoVivo: presencaDeTeste({ pessoas }) })
  expect(texto).toContain('Chegada de hoje: 1 de 4 no horário')
  expect(texto).toMatch(
    /Caio · Doca — chegou 08:12, 12 min de atraso.*Davi · Doca — ainda não bateu — 9 min do horário.*Edu · Doca — não apareceu — 90 min do horário/,
  )
  expect(texto).toContain('1 pessoa não tem horário de entrada')
  const muitos = Array.from({ length: 32 }, (_, i) => pessoa(`p${i}`, 'atraso', i + 6))
  expect(ver(CartaoChegadaDeHoje, { aoVivo: presencaDeTeste({ pessoas: muitos }) })).toContain(
    'a lista traz os 30 de maior atraso · outros 2 ficaram de fora dela',
  )
  const cedo = presencaDeTeste({ pessoas: Array.from({ length: 11 }, (_, i) => pessoa(`p${i}`, 'neutro')) })
  expect(ver(CartaoChegadaDeHoje, { aoVivo: cedo })).toContain(
    'Ninguém devia ter chegado até agora. Hoje 11 pessoas são esperadas.',
  )
  const semRelogio = { ...pessoa('Ana', 'neutro'), lugar: { postoId: 'p', porSaber: true } }
  expect(ver(CartaoChegadaDeHoje, { aoVivo: presencaDeTeste({ pessoas: [semRelogio] }) })).toContain(
    'Sem como confirmar a presença de 1 pessoa.',
  )
})

test('das batidas de hoje: as que foram longe do posto, como foram feitas e as últimas que chegaram', () => {
  const [entrada, almoco, saida] = batidasDoTexto('E08:00 A12:00 S17:00') as [Ponto, Ponto, Ponto]
  lidas.pontos = [
    { ...entrada, geolocalizacao: 'Fora do Raio', distanciaM: 180.4, liveness: true },
    { ...almoco, foraDoLocal: true, metodo: undefined },
    { ...saida, foraDoLocal: true, desconsiderada: { por: 'x', em: 'x' } },
    { ...saida, id: 'alheia', funcionarioId: 'de-outra', foraDoLocal: true },
  ]
  const contexto: Contexto = { funcionarios: [ana] }
  expect(ver(CartaoForaDaCerca, contexto)).toMatch(
    /^2 batidas fora da cerca hoje.*Ana · Saída Almoço às 12:00Ana · Entrada às 08:00 — 180 m do posto/,
  )
  expect(ver(CartaoComoBateram, contexto)).toContain('2 batidas hoje · 1 de 1 por rosto passaram')
  expect(ver(CartaoChegandoAgora, contexto)).toMatch(
    /1 entrada hoje.*Ana · 08:00 · fora da cerca.*1 batida fora da cerca/,
  )
  lidas.pontos = []
  expect(ver(CartaoChegandoAgora, contexto)).toContain('Ninguém bateu entrada ainda hoje.')
})
