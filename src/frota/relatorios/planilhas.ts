/*
 * Maps fills, per-person usage and the car ranking to flat rows for a spreadsheet, where each
 * object key is a column heading and key order is column order. The figures are the ones the
 * papers print, but units move into the headings and decimals use a comma. Unknown values become
 * blank cells, so that a sum or an average does not take them for zero.
 */
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import { type Abastecimento, COMBUSTIVEIS, PAGAMENTOS_DO_ABASTECIMENTO } from '../tipos'
import type { CarroNoRanking } from './painelDaFrota'
import { ROTULOS_DA_BASE } from './textos'
import type { UsoDaPessoa } from './usoPorPessoa'

const simOuNao = (sim: boolean): string => (sim ? 'sim' : 'não')
const dinheiro = (centavos: number | null): string => (centavos === null ? '' : centavosParaCsv(centavos))
/**
 * The comma is placed after rounding, so 40 with three places gives "40,000". The result is text,
 * not a number.
 */
const decimal = (valor: number | null, casas: number): string =>
  valor === null ? '' : valor.toFixed(casas).replace('.', ',')

/**
 * Sorts oldest first on a copy, leaving the caller's list in its order. A fill whose instant
 * cannot be read counts as 0 and goes to the top.
 */
export const linhasDosAbastecimentos = (abastecimentos: readonly Abastecimento[]) =>
  abastecimentos
    .toSorted((a, b) => (paraMs(a.em) ?? 0) - (paraMs(b.em) ?? 0))
    .map(feito => {
      // The price per litre needs both values, and the truthiness test on litres also rules out
      // dividing by 0. For 24000 centavos and 40 L it gives 600, written "6,00".
      const { litros, valorCentavos } = feito
      return {
        Data: diaBr(feito.data),
        Hora: horaDoInstante(feito.em),
        Placa: feito.placa,
        'Quem abasteceu': feito.motoristaNome,
        'Quem lançou': feito.criadoPorNome || feito.motoristaNome,
        Km: feito.km ?? '',
        Litros: decimal(litros, 3),
        'Valor (R$)': dinheiro(valorCentavos),
        'R$ por litro': dinheiro(litros && valorCentavos !== null ? Math.round(valorCentavos / litros) : null),
        Combustível: COMBUSTIVEIS[feito.combustivel],
        'Tanque cheio': simOuNao(feito.tanqueCheio),
        Posto: feito.fornecedor,
        'Como pagou': PAGAMENTOS_DO_ABASTECIMENTO[feito.pagamento],
        Assinado: simOuNao(feito.assinado),
        Cupom: simOuNao(feito.cupom !== null),
      }
    })

/**
 * Several cars may rest on the same kind of basis, so the Set keeps each label once, in order of
 * first appearance.
 */
export const linhasDeUsoPorPessoa = (pessoas: readonly UsoDaPessoa[]) =>
  pessoas.map(pessoa => ({
    Pessoa: pessoa.nome,
    Km: pessoa.km,
    'Litros estimados': decimal(pessoa.litrosEstimados, 2),
    'Custo estimado (R$)': dinheiro(pessoa.custoEstimadoCentavos),
    'Km sem base': pessoa.kmSemBase,
    Abastecimentos: pessoa.abastecimentos,
    'Litros abastecidos': decimal(pessoa.litrosAbastecidos, 3),
    'Valor abastecido (R$)': dinheiro(pessoa.valorAbastecidoCentavos),
    Reembolsos: pessoa.reembolsos,
    'Reembolsos (R$)': dinheiro(pessoa.reembolsosCentavos),
    'Base da estimativa': [...new Set(pessoa.bases.map(({ base }) => ROTULOS_DA_BASE[base]))].join(' / '),
  }))

export const linhasDoRankingDaFrota = (ranking: readonly CarroNoRanking[]) =>
  ranking.map(carro => {
    // The differences stay blank for a car that could not be measured, although its "Fora do
    // previsto" column still says sim or não.
    const { previsto } = carro
    return {
      Placa: carro.placa,
      Modelo: carro.modelo,
      Km: carro.km,
      Litros: decimal(carro.litros, 2),
      'Gasto (R$)': dinheiro(carro.gastoCentavos),
      'Custo por km (R$)': dinheiro(carro.centavosPorKm),
      'Consumo real (km/l)': decimal(carro.consumo, 2),
      'Consumo previsto (km/l)': decimal(previsto.kmlPrevisto, 2),
      'Diferença (L)': decimal(previsto.diferencaLitros, 2),
      'Diferença (R$)': dinheiro(previsto.diferencaCentavos),
      'Desvio (%)': decimal(previsto.desvioPct, 1),
      'Fora do previsto': simOuNao(previsto.foraDoPrevisto),
      'Avarias abertas': carro.avarias,
    }
  })
