/*
 * Builds the fleet's figures for a period, both per car and in total. Records are grouped by car
 * once, each car is measured from its own groups, and the totals are then summed from those
 * measurements, so ranking and totals agree. Consumption, distance and alerts are calculated over
 * every refuelling supplied for the car, including earlier ones, and only then cut down to the
 * period. The list of cars overdue for a vistoria depends on today's date, not on the period.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diasEntre } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { combustivelConhecido } from '../abastecer/abastecimento'
import {
  type AlertaDaFrota,
  alertasDeConsumo,
  alertasDosAbastecimentos,
  type CicloDeTanque,
  type ConsumoContraOPrevisto,
  ciclosDeConsumo,
  consumoContraOPrevisto,
  kmPorLitroPrevisto,
  mediaDeKmPorLitro,
} from '../abastecer/consumo'
import { diaNoFusoDaFrota } from '../regras/frota'
import { comCasas } from '../regras/valores'
import type { Abastecimento, ConfigDaFrota, ManutencaoFrota, Veiculo } from '../tipos'
import { kmRodadoNoPeriodo } from './kmRodado'
import type { LeituraDaVistoria, VeiculoDoUso } from './usoPorPessoa'

export interface CarroNoRanking {
  id: string
  placa: string
  modelo: string
  km: number
  litros: number
  /** O combustível do período. */
  gastoCentavos: number
  /** O combustível e a oficina, como na ficha do carro; nulo sem km. */
  centavosPorKm: number | null
  /**
   * Null when there is no average to show, unlike litros, which is then just a sum.
   */
  consumo: number | null
  previsto: ConsumoContraOPrevisto
  avarias: number
}

export interface PainelDaFrota {
  kmNoPeriodo: number
  litros: number
  gastoCentavos: number
  consumoMedio: number | null
  centavosPorKm: number | null
  /**
   * Only cars with a measured situation enter these sums, and savings offset excesses: +5 and -3
   * litres give 2.
   */
  previsto: { medidos: number; diferencaLitros: number; diferencaCentavos: number }
  /** O que mais andou primeiro. */
  ranking: CarroNoRanking[]
  alertas: AlertaDaFrota[]
  semVistoria: { placa: string; dias: number | null }[]
}

export const veiculoDoUso = ({ id, combustivel, consumoPrevisto }: Veiculo): VeiculoDoUso => ({
  id,
  combustivelPadrao: combustivelConhecido(combustivel),
  // Passed as a function because the expected figure depends on which fuel is asked about.
  kmPorLitroPrevisto: qual => kmPorLitroPrevisto(consumoPrevisto, qual),
})

export interface RegistrosDaFrota {
  /** Do período, com a última leitura de cada carro antes dele. */
  vistorias: readonly LeituraDaVistoria[]
  /** Do período, com os de antes desde o último tanque cheio. */
  abastecimentos: readonly Abastecimento[]
  manutencoes: readonly ManutencaoFrota[]
}

interface Pedido extends Periodo, RegistrosDaFrota {
  veiculos: readonly Veiculo[]
  /** As avarias que cada carro tem agora. */
  avariasDe: (veiculoId: string) => number
  config: Pick<ConfigDaFrota, 'toleranciaConsumoPct' | 'mensal'>
  hoje: string
}

interface MedidaDoCarro {
  carro: CarroNoRanking
  manutencaoCentavos: number
  ciclos: CicloDeTanque[]
  alertas: AlertaDaFrota[]
}

/**
 * For example, 95000 centavos over 1000 km is 95; with zero km the result is null, not Infinity.
 */
const porKm = (centavos: number, km: number): number | null => (km > 0 ? Math.round(centavos / km) : null)

const rotuloDoCarro = ({ placa, modelo }: Pick<Veiculo, 'placa' | 'modelo'>): string => placa || modelo || 'Veículo'

/**
 * Only active cars are considered. The limit itself is still in time: with an interval of 30 days,
 * a car at 30 is left out and one at 31 is listed. Cars with an unknown number of days are kept
 * and placed first.
 */
function carrosSemVistoria({ veiculos, hoje, config }: Pedido): PainelDaFrota['semVistoria'] {
  return veiculos
    .filter(({ situacao }) => situacao === 'ativo')
    .map(veiculo => {
      // Either kind of vistoria resets the count. Days sort correctly as text, so the last item is
      // the more recent of the two.
      const ultimas = [veiculo.ultimaVistoria, veiculo.ultimaMensal].map(vistoria => diaNoFusoDaFrota(vistoria?.em))
      return { placa: rotuloDoCarro(veiculo), dias: diasEntre(ultimas.sort().at(-1), hoje) }
    })
    .filter(({ dias }) => dias === null || dias > config.mensal.intervaloDias)
    .sort((a, b) => (b.dias ?? Number.MAX_SAFE_INTEGER) - (a.dias ?? Number.MAX_SAFE_INTEGER))
}

export function painelDaFrota(pedido: Pedido): PainelDaFrota {
  const { de, ate, veiculos, config } = pedido
  const noPeriodo = (dia: string) => dia >= de && dia <= ate
  const doCarro = ({ veiculoId }: { veiculoId: string }) => veiculoId
  const vistorias = agruparPor(pedido.vistorias, doCarro)
  const abastecimentos = agruparPor(pedido.abastecimentos, doCarro)
  // Maintenance is charged to the period of its conclusion, so open work adds no cost yet.
  const concluidas = agruparPor(
    pedido.manutencoes.filter(
      ({ status, concluidaEm }) => status === 'concluida' && noPeriodo(diaNoFusoDaFrota(concluidaEm)),
    ),
    doCarro,
  )

  function medir(veiculo: Veiculo): MedidaDoCarro {
    const { id, placa, modelo, tanqueLitros } = veiculo
    // The full list supplied, which may start before the period; feitos below is the part that
    // counts for litres and spending.
    const todos = abastecimentos.get(id) ?? []
    const feitos = todos.filter(({ data }) => noPeriodo(data))
    // Cycles are formed from the full list and then selected by the day they end. One that began
    // before the period therefore counts whole, instead of being lost for lack of its first full
    // tank.
    const ciclos = ciclosDeConsumo(todos).filter(({ ateEm }) => noPeriodo(diaNoFusoDaFrota(ateEm)))
    // An unknown distance becomes 0 so that it can be summed, and porKm then gives null for that
    // car.
    const km = kmRodadoNoPeriodo({ de, ate }, vistorias.get(id) ?? [], todos) ?? 0
    const gastoCentavos = somaDe(feitos, ({ valorCentavos }) => valorCentavos ?? 0)
    // A concluded maintenance with no cost recorded adds nothing, so the cost per km may be lower
    // than the real one.
    const manutencaoCentavos = somaDe(concluidas.get(id) ?? [], ({ custoCentavos }) => custoCentavos ?? 0)
    const rotulo = rotuloDoCarro(veiculo)
    return {
      carro: {
        id,
        placa,
        modelo,
        km,
        litros: comCasas(
          somaDe(feitos, ({ litros }) => litros ?? 0),
          2,
        ),
        gastoCentavos,
        centavosPorKm: porKm(gastoCentavos + manutencaoCentavos, km),
        consumo: mediaDeKmPorLitro(ciclos),
        previsto: consumoContraOPrevisto(ciclos, veiculoDoUso(veiculo).kmPorLitroPrevisto, config.toleranciaConsumoPct),
        avarias: pedido.avariasDe(id),
      },
      manutencaoCentavos,
      ciclos,
      alertas: [
        ...alertasDeConsumo(id, rotulo, todos),
        ...alertasDosAbastecimentos(id, rotulo, todos, tanqueLitros),
      ].filter(({ em }) => noPeriodo(diaNoFusoDaFrota(em))),
    }
  }

  // Keeps the order of veiculos, which is also the order in which the alerts come out, car by car.
  const medidas = veiculos.map(medir)
  const carros = medidas.map(({ carro }) => carro)
  const medidos = carros.filter(({ previsto }) => previsto.situacao === 'medido')
  // These totals don't depend on order, so the ranking below can sort carros in place.
  const km = somaDe(carros, carro => carro.km)
  // Fuel only. Workshop costs are added just for the fleet's cost per km, which therefore also
  // includes those of cars that didn't move. The average consumption is likewise taken over all
  // the cars' cycles together, not as a mean of each car's mean.
  const gastoCentavos = somaDe(carros, carro => carro.gastoCentavos)
  return {
    kmNoPeriodo: km,
    litros: comCasas(
      somaDe(carros, ({ litros }) => litros),
      2,
    ),
    gastoCentavos,
    consumoMedio: mediaDeKmPorLitro(medidas.flatMap(({ ciclos }) => ciclos)),
    centavosPorKm: porKm(gastoCentavos + somaDe(medidas, ({ manutencaoCentavos }) => manutencaoCentavos), km),
    previsto: {
      medidos: medidos.length,
      diferencaLitros: comCasas(
        somaDe(medidos, ({ previsto }) => previsto.diferencaLitros ?? 0),
        2,
      ),
      diferencaCentavos: somaDe(medidos, ({ previsto }) => previsto.diferencaCentavos ?? 0),
    },
    ranking: carros.sort((a, b) => b.km - a.km || Number(a.placa > b.placa) - Number(a.placa < b.placa)),
    alertas: medidas.flatMap(({ alertas }) => alertas),
    semVistoria: carrosSemVistoria(pedido),
  }
}
