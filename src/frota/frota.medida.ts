/*
 * Measures whether the fleet code slows down as data piles up, comparing in each case a large load
 * with a small one and setting a limit on the result. Two of the measures run against an in-memory
 * server: writing one more inspection of a much-used car, and the queries of the inspections
 * screen. The third runs the report functions in plain memory over a generated history. The
 * builders derive everything from indexes, so each run gets the same data.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { lerAbastecimento } from './abastecer/abastecimento'
import { montarVistoria } from './regras/registroDaVistoria'
import { lerConfigDaFrota, lerVeiculo } from './regras/veiculo'
import { completarVistoria, lerVistoria, vistoriaEmBranco } from './regras/vistoria'
import { fichaDoVeiculo } from './relatorios/fichaDoVeiculo'
import { painelDaFrota, veiculoDoUso } from './relatorios/painelDaFrota'
import { usoPorPessoa } from './relatorios/usoPorPessoa'
import type { TipoDeVistoria } from './tipos'
import { resumosDosUsos } from './usos/resumo'
import { montarUsos } from './usos/usos'

const RAIZ = 'orgs/frota'
const MUITAS = 1_500
const POUCAS = 10
const INICIO = Date.parse('2024-01-01T12:00:00Z')
const HORA = 3_600_000
const HOJE = '2026-01-01'

/** Sai nas pares, volta nas ímpares. */
const tipoDa = (n: number): TipoDeVistoria => (n % 2 ? 'Devolução' : 'Retirada')

/** A n-ésima vistoria do carro, como o formulário a grava. */
function vistoria(veiculoId: string, n: number, em = INICIO + n * HORA) {
  // For n = 3 with the default date: a 'Devolução' by u3 at km 1,030, three hours after INICIO.
  // Seven drivers take turns.
  const form = { ...completarVistoria(vistoriaEmBranco(tipoDa(n)), null, 'Base'), veiculoId, km: 1_000 + n * 10 }
  const agoraISO = new Date(em).toISOString()
  return montarVistoria(form, { uid: `u${n % 7}`, nome: 'Ana' }, { agoraISO, geo: null, assinatura: 'x' })
}

async function aMilesimaVistoria(): Promise<Medida> {
  const { banco, gatilhos, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const feitas = new Map<string, number>()
  for (const [carro, quantas] of [
    ['usado', MUITAS],
    ['novo', POUCAS],
  ] as const) {
    // Seeds 1,498 inspections for 'usado' and 8 for 'novo'. Both counts are even, so the first
    // measured inspection of either car is a 'Retirada' and the two sides do the same kind of
    // work.
    const antigas = banco.lote()
    for (let n = 0; n < quantas - 2; n++) antigas.criar(`${RAIZ}/vistorias/${carro}-${n}`, vistoria(carro, n))
    // The history goes in without triggers: their cost belongs to the measured writes, not to the
    // preparation.
    await banco.semGatilhos().escrever(antigas)
    await banco.criar(`${RAIZ}/veiculos/${carro}`, { placa: carro, kmAtual: 1_000 })
    feitas.set(carro, quantas - 2)
  }
  // Each call takes the next number of that car, so ids never collide and pick-ups keep
  // alternating with returns. Waiting for the triggers puts their work inside the measured time;
  // without it, just the write would count.
  const vistoriar = async (carro: string) => {
    const n = feitas.get(carro)!
    feitas.set(carro, n + 1)
    await banco.criar(`${RAIZ}/vistorias/${carro}-${n}`, vistoria(carro, n))
    await gatilhos.esperar()
  }
  const valor = await comparar(
    31,
    () => vistoriar('usado'),
    () => vistoriar('novo'),
  )
  await fechar()
  return { nome: 'a 1.500ª vistoria de um carro, no servidor ÷ a 10ª', valor, limite: 1.5 }
}

const DIAS_DE_HISTORIA = 730
const DIAS_ENTRE_USOS = 4

/** Dois anos destes carros, cada um usado de quatro em quatro dias. */
function historiaDe(carros: number) {
  // INICIO is at noon UTC, so hour 0 is 12:00 and hour 8 is 20:00 of the same day.
  const quando = (dia: number, hora: number) => new Date(INICIO + (dia * 24 + hora) * HORA).toISOString()
  const veiculos = Array.from({ length: carros }, (_, i) => lerVeiculo({ placa: `ABC${i}` }, `c${i}`))
  // 730 / 4 rounds down to 182 uses per car, the last one starting on day 724, inside the two
  // years.
  const usos = Array.from({ length: Math.floor(DIAS_DE_HISTORIA / DIAS_ENTRE_USOS) }, (_, n) => n)
  const vistorias = veiculos.flatMap(({ id }, i) =>
    usos.flatMap(n => {
      // There are twice as many people as cars, and the offset by car index spreads them out: with
      // 30 cars, use 59 of c1 falls to u0 again.
      const feita = { veiculoId: id, motoristaUid: `u${(i + n) % (carros * 2)}`, motoristaNome: 'Ana' }
      // Each use covers 190 km and the next starts 10 km after the previous return, so the
      // odometer never goes back: 1,000 to 1,190, then 1,200 to 1,390.
      const km = 1_000 + n * 200
      const dia = n * DIAS_ENTRE_USOS
      return [
        lerVistoria({ ...feita, tipo: 'Retirada', em: quando(dia, 0), km }, `${id}-r${n}`),
        lerVistoria({ ...feita, tipo: 'Devolução', em: quando(dia, 8), km: km + 190 }, `${id}-d${n}`),
      ]
    }),
  )
  // Each return also yields one full-tank refuelling at the same moment and km, reusing the
  // inspection's id. With 300 cars that makes 109,200 inspections and 54,600 refuellings.
  const abastecimentos = vistorias
    .filter(({ tipo }) => tipo === 'Devolução')
    .map(({ id, veiculoId, em, km, motoristaUid }) =>
      lerAbastecimento({ veiculoId, em, km, motoristaUid, litros: 20, valorCentavos: 120_00, tanqueCheio: true }, id),
    )
  const periodo = { de: '2024-01-01', ate: somarDias('2024-01-01', DIAS_DE_HISTORIA) }
  return { ...periodo, veiculos, vistorias, abastecimentos, manutencoes: [] }
}

const CONFIG = lerConfigDaFrota(null)

/**
 * The vehicles are split off because usoPorPessoa takes them in another shape. The record of 'c0'
 * still receives the whole fleet's history, so picking out one car's entries is part of the cost.
 */
function contar({ veiculos, ...registros }: ReturnType<typeof historiaDe>): void {
  const { vistorias, abastecimentos } = registros
  resumosDosUsos(montarUsos(vistorias, []), abastecimentos, Date.parse(HOJE))
  painelDaFrota({ ...registros, veiculos, avariasDe: () => 0, config: CONFIG, hoje: HOJE })
  usoPorPessoa({ ...registros, veiculos: veiculos.map(veiculoDoUso) })
  fichaDoVeiculo({ ...registros, veiculoId: 'c0', retiradasAbertas: [] })
}

async function dezVezesMaisCarros(): Promise<Medida> {
  const muitos = historiaDe(300)
  const poucos = historiaDe(30)
  // Ten times the cars should cost about ten times as much; the limit of 12 leaves some slack,
  // while work that grew with the square of the fleet would head towards 100.
  const valor = await comparar(
    5,
    () => contar(muitos),
    () => contar(poucos),
  )
  return { nome: 'usos, ficha e relatórios de 300 carros em dois anos ÷ de 30', valor, limite: 12 }
}

const CARROS = 30
const DIAS_DA_TELA = 30

/** O que a tela das vistorias pede ao abrir. */
async function aTelaDepoisDeDoisAnos(): Promise<Medida> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const hoje = Date.parse(`${HOJE}T12:00:00Z`)
  // Writes one batch per day, going back from today. Day 0 is left 'Pendente' and the others are
  // 'Aprovada', so both environments have the same 30 pending inspections however long their
  // history is.
  const semear = async (ambiente: string, dias: number) => {
    for (let dia = 0; dia < dias; dia++) {
      const doDia = banco.lote()
      for (let carro = 0; carro < CARROS; carro++) {
        const feita = vistoria(`c${carro}`, dia, hoje - dia * 24 * HORA)
        doDia.criar(`orgs/${ambiente}/vistorias/c${carro}-${dia}`, { ...feita, status: dia ? 'Aprovada' : 'Pendente' })
      }
      await banco.semGatilhos().escrever(doDia)
    }
  }
  // 21,900 inspections against 1,800. Both histories reach past the 30-day window, so the two
  // sides ask for the same recent days and the difference is what lies behind them.
  await semear('antiga', DIAS_DE_HISTORIA)
  await semear('nova', 60)
  const abrir = (ambiente: string) =>
    Promise.all([
      banco.buscar(`orgs/${ambiente}/vistorias`, {
        filtros: [['em', '>=', new Date(hoje - DIAS_DA_TELA * 24 * HORA).toISOString()]],
      }),
      banco.buscar(`orgs/${ambiente}/vistorias`, {
        filtros: [['status', '==', 'Pendente']],
        ordem: [['em', 'desc']],
        limite: 300,
      }),
    ])
  const valor = await comparar(
    15,
    () => abrir('antiga'),
    () => abrir('nova'),
  )
  await fechar()
  return { nome: 'abrir "Vistorias" com dois anos de registros ÷ com dois meses', valor, limite: 1.5 }
}

/**
 * Awaited one after the other, so that no measure competes with another for the processor.
 */
export const medir: Medir = async () => [
  await aMilesimaVistoria(),
  await dezVezesMaisCarros(),
  await aTelaDepoisDeDoisAnos(),
]
