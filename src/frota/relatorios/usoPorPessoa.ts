/*
 * Shares out the km, fuel and refunds of a period among the people who had the cars. Each car's
 * odometer readings, put in order of time, become stretches, and each stretch goes to whoever held
 * the car or stays without an owner. Litres and cost are then estimated from the car's consumption
 * and average price, while refuellings are added as they were recorded. Both passes add to the
 * same map of people, and rounding comes only at the end. Stretches without an owner become
 * alerts.
 */
import type { Periodo } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { type AlertaDaFrota, ciclosDeConsumo, type KmPorLitroPrevisto, mediaDeKmPorLitro } from '../abastecer/consumo'
import { diaNoFusoDaFrota, quemEra } from '../regras/frota'
import { comCasas, comMilhares } from '../regras/valores'
import type { Abastecimento, Combustivel, Vistoria } from '../tipos'

/** O que uma vistoria diz de quem andou com o carro. */
export type LeituraDaVistoria = Pick<
  Vistoria,
  'id' | 'veiculoId' | 'placa' | 'tipo' | 'em' | 'km' | 'status' | 'motoristaUid' | 'motoristaNome' | 'funcionarioId'
>

/**
 * A stretch between two consecutive valid readings of one car. The km are whole and greater than
 * zero. The uid is null only when nobody is known to have had the car; it holds the name when the
 * driver has no account id.
 */
export interface TrechoDeUso {
  veiculoId: string
  placa: string
  deId: string
  ateId: string
  deEm: string
  ateEm: string
  kmInicial: number
  kmFinal: number
  km: number
  uid: string | null
  nome: string
  origem: 'retirada' | 'devolucao-sem-retirada' | 'sem-dono'
}

/**
 * A time that cannot be read counts as zero and so goes to the front.
 */
const porHora = (a: { em: string }, b: { em: string }): number => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0)

const SEM_DONO = { uid: null, nome: 'Sem dono', origem: 'sem-dono' } as const

/**
 * If both id and name are empty strings, the key is an empty string and not null: the km go to a
 * shared "Sem nome" person instead of counting as without an owner.
 */
function doMotorista(vistoria: LeituraDaVistoria, origem: TrechoDeUso['origem']) {
  const { uid, nome } = quemEra(vistoria)
  // De quem só disse o nome, é ele que junta os trechos.
  return { uid: uid || nome, nome: nome || 'Sem nome', origem }
}

/**
 * Needs the readings of a single car, already in order of time. Example: withdrawal at 1000 km,
 * monthly at 1050, return at 1100, next withdrawal at 1130. The driver of the first withdrawal
 * gets two stretches of 50 km, and the last 30 km have no owner.
 */
function trechosDoCarro(vistorias: readonly LeituraDaVistoria[]): TrechoDeUso[] {
  const trechos: TrechoDeUso[] = []
  let comQuem: LeituraDaVistoria | null = null
  for (const [i, de] of vistorias.entries()) {
    const ate = vistorias[i + 1]
    // A monthly inspection does not change who has the car. This runs before the exits below, so
    // that a skipped stretch still updates the holder.
    if (de.tipo !== 'Mensal') comQuem = de.tipo === 'Retirada' ? de : null
    if (!ate) continue
    const kmInicial = Math.round(de.km!)
    const kmFinal = Math.round(ate.km!)
    // Readings that stay equal or go down give no stretch. The values are rounded first, so 1000.1
    // and 1000.4 count as equal.
    if (kmFinal <= kmInicial) continue
    // When nobody is known to hold the car but the stretch ends in a return, whoever returned it
    // must have had it, and gets the km.
    const semRetirada = ate.tipo === 'Devolução' ? doMotorista(ate, 'devolucao-sem-retirada') : SEM_DONO
    trechos.push({
      veiculoId: de.veiculoId,
      placa: de.placa || ate.placa,
      deId: de.id,
      ateId: ate.id,
      deEm: de.em,
      ateEm: ate.em,
      kmInicial,
      kmFinal,
      km: kmFinal - kmInicial,
      ...(comQuem ? doMotorista(comQuem, 'retirada') : semRetirada),
    })
  }
  return trechos
}

/**
 * Lets through only readings with a car, a time and a km that is not negative. The non-null
 * assertions on km in trechosDoCarro depend on this filter.
 */
const leu = ({ veiculoId, status, em, km }: LeituraDaVistoria): boolean =>
  veiculoId !== '' && status !== 'Reprovada' && em !== '' && km !== null && km >= 0

/** Quem tinha o carro entre uma leitura do painel e a seguinte. */
export function trechosDeUso(vistorias: readonly LeituraDaVistoria[]): TrechoDeUso[] {
  const porCarro = agruparPor(vistorias.filter(leu), ({ veiculoId }) => veiculoId)
  return [...porCarro.values()]
    .flatMap(doCarro => trechosDoCarro(doCarro.sort(porHora)))
    .sort((a, b) => (paraMs(a.ateEm) ?? 0) - (paraMs(b.ateEm) ?? 0))
}

/**
 * One person's km in one car, with the consumption used to estimate them. The field kmPorLitro is
 * null exactly when the base is "sem-base".
 */
export interface BaseDoConsumo {
  veiculoId: string
  placa: string
  km: number
  kmPorLitro: number | null
  base: 'real' | 'previsto' | 'sem-base'
  precoCentavosPorLitro: number | null
}

/**
 * The estimates stay null while no stretch could be estimated, which is different from zero. The
 * km without a base are also included in km.
 */
export interface UsoDaPessoa {
  uid: string
  nome: string
  km: number
  litrosEstimados: number | null
  custoEstimadoCentavos: number | null
  kmSemBase: number
  bases: BaseDoConsumo[]
  abastecimentos: number
  litrosAbastecidos: number
  valorAbastecidoCentavos: number
  reembolsos: number
  reembolsosCentavos: number
  trechos: TrechoDeUso[]
}

export interface VeiculoDoUso {
  id: string
  combustivelPadrao: Combustivel | null
  kmPorLitroPrevisto: KmPorLitroPrevisto
}

interface Pedido extends Periodo {
  /** Do período, com a última leitura de cada carro antes dele: sem ela, os primeiros km não são de ninguém. */
  vistorias: readonly LeituraDaVistoria[]
  /** Do período, com os de antes desde o último tanque cheio: o ciclo que fecha no período começa neles. */
  abastecimentos: readonly Abastecimento[]
  veiculos: readonly VeiculoDoUso[]
}

export interface UsoPorPessoa {
  pessoas: UsoDaPessoa[]
  semDono: TrechoDeUso[]
  kmSemDono: number
  alertas: AlertaDaFrota[]
}

/** Em centavos por litro. */
function precoMedio(abastecimentos: readonly Pick<Abastecimento, 'litros' | 'valorCentavos'>[]): number | null {
  // Weighted by litres: 10 L for 6000 centavos and 30 L for 15000 give 21000 / 40 = 525, not the
  // 550 of averaging the two prices. Records missing either value are left out, which also keeps
  // the divisor above zero.
  const comPreco = abastecimentos.filter(({ litros, valorCentavos }) => (litros ?? 0) > 0 && (valorCentavos ?? 0) > 0)
  return comPreco.length ? Math.round(somaDe(comPreco, a => a.valorCentavos!) / somaDe(comPreco, a => a.litros!)) : null
}

type ConsumoDoCarro = Pick<BaseDoConsumo, 'base' | 'kmPorLitro' | 'precoCentavosPorLitro'>

function consumoDoCarro(
  doCarro: readonly Abastecimento[],
  veiculo: VeiculoDoUso | undefined,
  noPeriodo: (dia: string) => boolean,
  precoGeral: number | null,
): ConsumoDoCarro {
  // The cycles are formed from the whole list and only then filtered by the day they end.
  // Filtering the refuellings first would drop the opening full tank of a cycle that began before
  // the period.
  const real = mediaDeKmPorLitro(ciclosDeConsumo(doCarro).filter(({ ateEm }) => noPeriodo(diaNoFusoDaFrota(ateEm))))
  // The forecast depends on the fuel, taken from the latest refuelling, then from the vehicle's
  // default, then petrol.
  const ultimo = doCarro.toSorted(porHora).at(-1)
  const combustivel = ultimo?.combustivel ?? veiculo?.combustivelPadrao ?? 'gasolina'
  const previsto = veiculo?.kmPorLitroPrevisto(combustivel)
  // A car with no priced refuelling in the period takes the average price of all those received.
  const precoCentavosPorLitro = precoMedio(doCarro.filter(({ data }) => noPeriodo(data))) ?? precoGeral
  if (real) return { base: 'real', kmPorLitro: real, precoCentavosPorLitro }
  // The forecast will be a divisor, so zero, negative and non-finite values count as no base.
  return previsto && Number.isFinite(previsto) && previsto > 0
    ? { base: 'previsto', kmPorLitro: previsto, precoCentavosPorLitro }
    : { base: 'sem-base', kmPorLitro: null, precoCentavosPorLitro }
}

const ninguemAinda = (uid: string): UsoDaPessoa => ({
  uid,
  nome: 'Sem nome',
  km: 0,
  litrosEstimados: null,
  custoEstimadoCentavos: null,
  kmSemBase: 0,
  bases: [],
  abastecimentos: 0,
  litrosAbastecidos: 0,
  valorAbastecidoCentavos: 0,
  reembolsos: 0,
  reembolsosCentavos: 0,
  trechos: [],
})

/**
 * Changes the person in place. A stretch of 120 km at 12 km/L and 550 centavos per litre adds 10 L
 * and 5500 centavos. With no price the litres still count and the cost stays as it was.
 */
function somarTrecho(pessoa: UsoDaPessoa, trecho: TrechoDeUso, consumo: ConsumoDoCarro): void {
  const { km, veiculoId, placa } = trecho
  pessoa.km += km
  pessoa.trechos.push(trecho)
  // Only the km grow when the car is already listed: its consumption is the same in every stretch,
  // since usoPorPessoa works it out once per car.
  const doCarro = pessoa.bases.find(base => base.veiculoId === veiculoId)
  if (doCarro) doCarro.km += km
  else pessoa.bases.push({ veiculoId, placa, km, ...consumo })
  if (consumo.kmPorLitro === null) {
    pessoa.kmSemBase += km
    return
  }
  const litros = km / consumo.kmPorLitro
  pessoa.litrosEstimados = (pessoa.litrosEstimados ?? 0) + litros
  if (consumo.precoCentavosPorLitro !== null)
    pessoa.custoEstimadoCentavos = (pessoa.custoEstimadoCentavos ?? 0) + litros * consumo.precoCentavosPorLitro
}

/**
 * A refuelling paid with "proprio" counts twice on purpose of the totals: among the refuellings
 * and among the refunds. Missing litres or value add zero.
 */
function somarAbastecimento(pessoa: UsoDaPessoa, { litros, valorCentavos, pagamento }: Abastecimento): void {
  pessoa.abastecimentos++
  pessoa.litrosAbastecidos += litros ?? 0
  pessoa.valorAbastecidoCentavos += valorCentavos ?? 0
  if (pagamento !== 'proprio') return
  pessoa.reembolsos++
  pessoa.reembolsosCentavos += valorCentavos ?? 0
}

/**
 * Rounds a copy after everything is added up; rounding each stretch would let the small
 * differences build up.
 */
const arredondada = (pessoa: UsoDaPessoa): UsoDaPessoa => ({
  ...pessoa,
  litrosEstimados: pessoa.litrosEstimados === null ? null : comCasas(pessoa.litrosEstimados, 2),
  custoEstimadoCentavos: pessoa.custoEstimadoCentavos === null ? null : Math.round(pessoa.custoEstimadoCentavos),
  litrosAbastecidos: comCasas(pessoa.litrosAbastecidos, 3),
})

const KM_SEM_DONO_FORTE = 100

/**
 * The threshold is inclusive: 100 km is already "forte", 99 is "atencao".
 */
const alertaDoTrecho = ({ veiculoId, placa, ateEm, km, kmInicial, kmFinal }: TrechoDeUso): AlertaDaFrota => ({
  tipo: 'km-sem-dono',
  peso: km >= KM_SEM_DONO_FORTE ? 'forte' : 'atencao',
  veiculoId,
  em: ateEm,
  texto: `${placa || 'Veículo'}: andou ${comMilhares(km)} km entre uma devolução e a retirada seguinte (km ${comMilhares(kmInicial)} → ${comMilhares(kmFinal)}), sem ninguém com o carro. Vale conferir.`,
})

/** Litros e custo são estimados: serve para conferir, não para descontar de ninguém. */
export function usoPorPessoa({ de, ate, vistorias, abastecimentos, veiculos }: Pedido): UsoPorPessoa {
  // Both ends are included. The days are compared as text, which follows the calendar only if they
  // are written year first.
  const noPeriodo = (dia: string) => dia >= de && dia <= ate
  // A stretch belongs whole to the period in which it ends, even if it began earlier; it is not
  // split at the boundary.
  const trechos = trechosDeUso(vistorias).filter(({ ateEm }) => noPeriodo(diaNoFusoDaFrota(ateEm)))
  const feitos = abastecimentos.filter(({ data }) => noPeriodo(data))
  const precoGeral = precoMedio(feitos)
  const porCarro = agruparPor(abastecimentos, ({ veiculoId }) => veiculoId)
  const carros = mapaPorId(veiculos)
  const consumos = new Map<string, ConsumoDoCarro>()
  // Worked out on first request and kept, so that a car with many stretches has its cycles
  // calculated only once.
  const consumoDe = (id: string): ConsumoDoCarro => {
    const sabido = consumos.get(id) ?? consumoDoCarro(porCarro.get(id) ?? [], carros.get(id), noPeriodo, precoGeral)
    consumos.set(id, sabido)
    return sabido
  }
  const porUid = new Map<string, UsoDaPessoa>()
  // Creates the person on first sight. The first name found stays, and a later, different one for
  // the same key does not replace it.
  const pessoaDe = (uid: string, nome: string): UsoDaPessoa => {
    const pessoa = porUid.get(uid) ?? ninguemAinda(uid)
    porUid.set(uid, pessoa)
    if (pessoa.nome === 'Sem nome' && nome) pessoa.nome = nome
    return pessoa
  }
  const semDono = trechos.filter(({ uid }) => uid === null)
  for (const trecho of trechos)
    if (trecho.uid !== null) somarTrecho(pessoaDe(trecho.uid, trecho.nome), trecho, consumoDe(trecho.veiculoId))
  for (const feito of feitos) {
    const { uid, nome } = quemEra(feito)
    // The key is formed as in the stretches, so that driving and refuelling land on the same
    // person. A refuelling with neither id nor name goes to nobody, but still counts in the prices
    // and consumption above.
    if (uid || nome) somarAbastecimento(pessoaDe(uid || nome, nome), feito)
  }
  return {
    pessoas: [...porUid.values()].map(arredondada).sort((a, b) => b.km - a.km || compararTexto(a.nome, b.nome)),
    semDono,
    kmSemDono: somaDe(semDono, ({ km }) => km),
    alertas: semDono.map(alertaDoTrecho),
  }
}
