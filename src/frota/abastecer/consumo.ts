/*
 * Measures how much a car consumes and points out fuellings that look odd. `ciclosDeConsumo` is
 * the base: it sorts the fuellings by time and closes a stretch at a full tank, and both the
 * average and the comparison with the expected figure work on those stretches. Alerts come from
 * two sides, `alertasDeConsumo` for the run of km and the stretches, and
 * `alertasDosAbastecimentos` for a single fuelling against the tank and the one before it. Nothing
 * is stored or altered: sorting is done on copies, and the results are new lists.
 */
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { HORAS_ENTRE_ABASTECIMENTOS, kmEntre, muitoProximos } from '@/financeiro/reembolsar/abastecimentoRepetido'
import { comCasas, comMilhares, numeroBr } from '../regras/valores'
import type { Abastecimento, Combustivel, ConsumoPrevisto } from '../tipos'

/** De um tanque cheio ao seguinte: só assim se sabe quanto se gastou. */
export interface CicloDeTanque {
  /**
   * The full tank that opens the stretch and the one that closes it; driver, fuel and `ateEm` are
   * those of the closing one.
   */
  deId: string
  ateId: string
  km: number
  litros: number
  valorCentavos: number
  kmPorLitro: number
  centavosPorKm: number
  ateEm: string
  motoristaUid: string
  motoristaNome: string
  combustivel: Combustivel
}

export interface AlertaDaFrota {
  tipo: 'km-voltou' | 'consumo' | 'acima-do-tanque' | 'sem-km' | 'muito-proximos' | 'km-sem-dono'
  peso: 'atencao' | 'forte'
  veiculoId: string
  em: string
  texto: string
}

type DoConsumo = Pick<
  Abastecimento,
  'id' | 'em' | 'km' | 'litros' | 'valorCentavos' | 'tanqueCheio' | 'combustivel' | 'motoristaUid' | 'motoristaNome'
>

/**
 * Works on a copy, so the caller's list keeps its order. A moment that cannot be read counts as 0
 * and goes to the front.
 */
const porData = <A extends { em: string }>(abastecimentos: readonly A[]): A[] =>
  abastecimentos.toSorted((a, b) => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0))

/** Recebe os abastecimentos de um carro só. */
export function ciclosDeConsumo(abastecimentos: readonly DoConsumo[]): CicloDeTanque[] {
  const ciclos: CicloDeTanque[] = []
  // The last full tank seen. While it is null, litres are not added up, because nobody knows how
  // full the tank was before.
  let abertura: { id: string; km: number } | null = null
  let litros = 0
  let valorCentavos = 0
  for (const feito of porData(abastecimentos)) {
    // Without km or litres the fuelling is left out altogether, its litres included, so the
    // stretch around it looks more economical than it was.
    if (feito.km === null || feito.litros === null) continue
    // The litres of the opening fuelling belong to the stretch before it. Only what is put in
    // afterwards replaces what was burnt, the closing fuelling included.
    if (abertura) {
      litros += feito.litros
      valorCentavos += feito.valorCentavos ?? 0
    }
    // A partial fill adds its litres and waits for the next full one.
    if (!feito.tanqueCheio) continue
    const km = abertura ? feito.km - abertura.km : 0
    // A km that stands still or goes back yields no stretch, which also keeps the divisions below
    // from a zero or negative distance.
    if (abertura && km > 0 && litros > 0) {
      const { em: ateEm, motoristaUid, motoristaNome, combustivel } = feito
      ciclos.push({
        deId: abertura.id,
        ateId: feito.id,
        km,
        litros: comCasas(litros, 3),
        valorCentavos,
        kmPorLitro: comCasas(km / litros, 2),
        centavosPorKm: Math.round(valorCentavos / km),
        ateEm,
        motoristaUid,
        motoristaNome,
        combustivel,
      })
    }
    // Any full tank reopens the count, even when no stretch came out of it, so one wrong km spoils
    // only the stretches that touch it.
    abertura = { id: feito.id, km: feito.km }
    litros = 0
    valorCentavos = 0
  }
  return ciclos
}

/** De antes de um período, quantos abastecimentos se leem de cada carro. */
export const ABASTECIMENTOS_DE_ANTES = 12

/**
 * Dos de antes de um período, os que contam nele: o ciclo que nele se fecha começa no último tanque cheio. Sem nenhum
 * cheio ficam todos, porque também deles se sabe com que km o carro chegou.
 */
export function desdeOTanqueCheio<A extends Pick<Abastecimento, 'tanqueCheio' | 'km' | 'litros'>>(
  doMaisNovo: readonly A[],
): A[] {
  // The list comes newest first, so the first match is the latest full tank. The condition is the
  // one `ciclosDeConsumo` needs to open a stretch. From [partial, full, partial, full] the first
  // two remain.
  const cheio = doMaisNovo.findIndex(({ tanqueCheio, km, litros }) => tanqueCheio && km !== null && litros !== null)
  return cheio < 0 ? [...doMaisNovo] : doMaisNovo.slice(0, cheio + 1)
}

/** O que se andou pelo que se gastou: um ciclo longo pesa mais do que um curto. */
export function mediaDeKmPorLitro(ciclos: readonly Pick<CicloDeTanque, 'km' | 'litros'>[]): number | null {
  // Totals are divided, not ratios averaged: 400 km on 40 L and 50 km on 10 L give 450 / 50 = 9
  // km/L, while the mean of 10 and 5 would be 7.5. With no litres the answer is null.
  const litros = somaDe(ciclos, ciclo => ciclo.litros)
  return litros > 0 ? comCasas(somaDe(ciclos, ({ km }) => km) / litros, 2) : null
}

/**
 * Fewer stretches than this say too little about a car. With an average of 10 km/L, the two
 * factors below make anything under 7.5 or over 13 stand out.
 */
const CICLOS_PARA_COMPARAR = 3
const BEM_ABAIXO = 0.75
const BEM_ACIMA = 1.3

export const emKmPorLitro = (kmPorLitro: number): string => `${numeroBr(kmPorLitro)} km/L`

export function alertasDeConsumo(
  veiculoId: string,
  rotulo: string,
  abastecimentos: readonly DoConsumo[],
): AlertaDaFrota[] {
  const alertar = (tipo: AlertaDaFrota['tipo'], em: string, texto: string): AlertaDaFrota => ({
    tipo,
    peso: 'atencao',
    veiculoId,
    em,
    texto: `${rotulo}: ${texto}`,
  })
  const alertas: AlertaDaFrota[] = []
  let maior = 0
  for (const { km, em } of porData(abastecimentos)) {
    if (km === null) continue
    // Compared with the highest km so far, not with the previous one. An exaggerated reading
    // therefore marks all the lower ones that follow: after 1000 and 10000, both 1200 and 1400 are
    // reported. An equal km is accepted.
    if (km < maior)
      alertas.push(
        alertar(
          'km-voltou',
          em,
          `abastecimento com km ${comMilhares(km)}, menor que o já registrado (${comMilhares(maior)}).`,
        ),
      )
    maior = Math.max(maior, km)
  }
  const ciclos = ciclosDeConsumo(abastecimentos)
  const media = mediaDeKmPorLitro(ciclos)
  // The alerts about km are returned even when there are too few stretches to judge consumption.
  if (media === null || ciclos.length < CICLOS_PARA_COMPARAR) return alertas
  // The average includes the very stretch being judged, so an extreme one pulls it towards itself
  // and stands out a little less.
  for (const { kmPorLitro, ateEm } of ciclos) {
    const trecho = `${emKmPorLitro(kmPorLitro)} no trecho até ${diaBr(ateEm)}, bem`
    if (kmPorLitro < BEM_ABAIXO * media)
      alertas.push(
        alertar(
          'consumo',
          ateEm,
          `${trecho} abaixo da média do carro (${emKmPorLitro(media)}). Vale conferir vazamento, desvio ou erro de digitação.`,
        ),
      )
    if (kmPorLitro > BEM_ACIMA * media)
      alertas.push(
        alertar(
          'consumo',
          ateEm,
          `${trecho} acima da média (${emKmPorLitro(media)}). Talvez um abastecimento não tenha sido lançado.`,
        ),
      )
  }
  return alertas
}

/** A bomba enche também o gargalo, e a ficha do carro arredonda. */
const FOLGA_DO_TANQUE = 1.05

export function alertasDosAbastecimentos(
  veiculoId: string,
  rotulo: string,
  abastecimentos: readonly Pick<Abastecimento, 'em' | 'km' | 'litros'>[],
  tanqueLitros: number | null,
): AlertaDaFrota[] {
  // Must be sorted first, because the neighbour at `i - 1` is taken as the previous fuelling.
  const emOrdem = porData(abastecimentos)
  return emOrdem.flatMap(({ em, km, litros }, i) => {
    const dia = diaBr(em)
    const alertas: AlertaDaFrota[] = []
    const alertar = (tipo: AlertaDaFrota['tipo'], peso: AlertaDaFrota['peso'], texto: string) =>
      alertas.push({ tipo, peso, veiculoId, em, texto: `${rotulo}: ${texto}` })
    // An unknown or zero capacity skips the check. For a 50 L tank the alert starts above 52.5 L.
    if (tanqueLitros && litros !== null && litros > tanqueLitros * FOLGA_DO_TANQUE)
      alertar(
        'acima-do-tanque',
        'forte',
        `${numeroBr(litros)} L em ${dia}, acima da capacidade do tanque (${numeroBr(tanqueLitros)} L). Confira o cupom.`,
      )
    if (km === null) alertar('sem-km', 'atencao', `abastecimento de ${dia} sem o km do painel — não entra no consumo.`)
    // The first fuelling has nothing before it, so its alerts end here.
    const anterior = emOrdem[i - 1]
    if (!anterior) return alertas
    // The distance in the text is the one actually driven, not a limit: from 1000 to 1010 km it
    // says 10 km. When it is unknown, only the hours are mentioned.
    const andou = kmEntre(anterior.km, km)
    if (muitoProximos(anterior, { em, km }))
      alertar(
        'muito-proximos',
        'atencao',
        `dois abastecimentos em menos de ${HORAS_ENTRE_ABASTECIMENTOS} h${andou === null ? '' : ` e ${comMilhares(andou)} km`} (${dia}).`,
      )
    return alertas
  })
}

/**
 * Only "medido" carries the expected figures and differences. In the other two states they are
 * null and `foraDoPrevisto` is false, so a lack of data never reads as excess.
 */
export interface ConsumoContraOPrevisto {
  situacao: 'sem-ciclo' | 'sem-previsto' | 'medido'
  km: number
  litrosReais: number
  kmlReal: number | null
  kmlPrevisto: number | null
  litrosPrevistos: number | null
  diferencaLitros: number | null
  diferencaCentavos: number | null
  desvioPct: number | null
  foraDoPrevisto: boolean
}

export type KmPorLitroPrevisto = (combustivel: Combustivel) => number | null | undefined

/**
 * Zero, negative, NaN and infinite figures count as no figure, since the km are divided by it.
 */
const previstoQueVale = (kmPorLitro: number | null | undefined): number | null =>
  kmPorLitro && Number.isFinite(kmPorLitro) && kmPorLitro > 0 ? kmPorLitro : null

export function consumoContraOPrevisto(
  ciclos: readonly Pick<CicloDeTanque, 'km' | 'litros' | 'valorCentavos' | 'combustivel'>[],
  previstoPara: KmPorLitroPrevisto,
  toleranciaPct: number,
): ConsumoContraOPrevisto {
  const km = somaDe(ciclos, ciclo => ciclo.km)
  const reais = somaDe(ciclos, ({ litros }) => litros)
  // The real totals are worked out first, so the early returns below still show them.
  const medida: ConsumoContraOPrevisto = {
    situacao: 'sem-ciclo',
    km,
    litrosReais: comCasas(reais, 2),
    kmlReal: reais > 0 ? comCasas(km / reais, 2) : null,
    kmlPrevisto: null,
    litrosPrevistos: null,
    diferencaLitros: null,
    diferencaCentavos: null,
    desvioPct: null,
    foraDoPrevisto: false,
  }
  if (!ciclos.length) return medida
  let previstos = 0
  let diferencaCentavos = 0
  for (const ciclo of ciclos) {
    const kmPorLitro = previstoQueVale(previstoPara(ciclo.combustivel))
    // One fuel without a figure gives up the whole comparison, because the expected litres would
    // cover only part of the km while the real ones cover all.
    if (kmPorLitro === null) return { ...medida, situacao: 'sem-previsto' }
    const litros = ciclo.km / kmPorLitro
    previstos += litros
    // The difference is priced at what that stretch paid per litre. In a stretch of 400 km on 40 L
    // at 600 centavos, with 14 km/L expected, about 28.57 L were due, and the 11.43 L over cost
    // about 6857 centavos. A stretch under the expected figure subtracts.
    diferencaCentavos += ciclo.litros > 0 ? (ciclo.litros - litros) * (ciclo.valorCentavos / ciclo.litros) : 0
  }
  // The km over the summed expected litres, so with mixed fuels each weighs by the litres it
  // should have used.
  const kmlPrevisto = comCasas(km / previstos, 2)
  // Positive when the car does fewer km per litre than expected. It is rounded to one decimal
  // before being compared with the tolerance, and a deviation equal to the tolerance still passes.
  const desvioPct = medida.kmlReal === null ? null : comCasas(((kmlPrevisto - medida.kmlReal) / kmlPrevisto) * 100, 1)
  return {
    ...medida,
    situacao: 'medido',
    kmlPrevisto,
    litrosPrevistos: comCasas(previstos, 2),
    diferencaLitros: comCasas(reais - previstos, 2),
    diferencaCentavos: Math.round(diferencaCentavos),
    desvioPct,
    foraDoPrevisto: desvioPct !== null && desvioPct > toleranciaPct,
  }
}

/** O do fabricante, misturado como o carro anda: os litros somam-se, os km por litro não. */
export function kmPorLitroPrevisto(
  { porCombustivel, cidadePct }: ConsumoPrevisto,
  combustivel: Combustivel,
): number | null {
  const { cidade, estrada } = porCombustivel[combustivel] ?? {}
  // With only one of the two figures, that one serves for everything; with neither, the answer is
  // null.
  if (!cidade || !estrada) return cidade || estrada || null
  const naCidade = cidadePct / 100
  // Adds the litres one km takes in each part and inverts the sum. At 70% city, with 10 and 15
  // km/L: 0.07 + 0.02 = 0.09 L per km, or 11.11 km/L.
  return comCasas(1 / (naCidade / cidade + (1 - naCidade) / estrada), 2)
}
