/*
 * Holds the embedded payroll figures: minimum wage, INSS and IRRF tables, family allowance, FGTS
 * and other contribution rates, each with its validity and source. Money is in whole centavos and
 * rates are in millionths, so 75_000 is 7.5%; the FGTS termination fine is the exception, written
 * as a plain percentage. Two builders turn compact tuples into the named fields of the tables.
 * Where present, dataDoFato names the date rule of the key: IRRF figures follow the payment, so
 * January wages paid in February 2024 fall under the table that starts on 2024-02-01.
 */
import { aConfirmar, type ChavesEmbutidas, de, jaValia } from './montagem'

/**
 * The lower limit of a band is the upper limit of the one before, so bands must stay in ascending
 * order.
 */
type FaixaDoInss = readonly [ateCentavos: number, aliquota: number]
/**
 * A null limit marks the last band, which has no ceiling. The deduction lets one rate apply to the
 * whole income: under the table from 2025-05-01, 300_000 gives 45_000 − 39_416 = 5_584 centavos.
 */
type FaixaDoIrrf = readonly [ateCentavos: number | null, aliquota: number, deduzirCentavos: number]

/**
 * Matched to the limits by position: 7.5%, 9%, 12% and 14%. All the years share this list, so a
 * year with other rates needs its own; changing these would rewrite past years.
 */
const ALIQUOTAS_DO_INSS = [75_000, 90_000, 120_000, 140_000]

/** O último limite é o teto do salário de contribuição. */
const tabelaDoInss = (...limites: [number, number, number, number]) => {
  // The signature demands four limits, one for each rate, so the 0 only satisfies the type of an
  // indexed read. If the lists ever differed in length, the extra band would silently charge
  // nothing.
  const faixas = limites.map((ate, i): FaixaDoInss => [ate, ALIQUOTAS_DO_INSS[i] ?? 0])
  return {
    teto_centavos: limites[3],
    faixas: faixas.map(([ate_centavos, aliquota]) => ({ ate_centavos, aliquota })),
  }
}

/**
 * The deduction per dependent is the same in every table, so a new amount has to become a
 * parameter for older tables to keep theirs. The simplified discount does vary, and in the tables
 * below it is a quarter of the exempt limit: 242_880 / 4 = 60_720.
 */
const tabelaDoIrrf = (simplificado_centavos: number, faixas: readonly FaixaDoIrrf[]) => ({
  dependente_centavos: 18_959,
  simplificado_centavos,
  faixas: faixas.map(([ate_centavos, aliquota, deduzir_centavos]) => ({ ate_centavos, aliquota, deduzir_centavos })),
})

/**
 * Periods of one key must not overlap, and a null end keeps a value in force until a successor is
 * added, when it has to be closed. Figures set year by year end on 31 December and are followed by
 * an entry still to be confirmed. In the monthly IRRF reduction the factor is in millionths too:
 * an income of 600_000 gives 97_862 − 79_887 = 17_975 centavos, and at 500_000 the formula meets
 * the maximum of 31_289.
 */
export const CHAVES_DA_FOLHA: ChavesEmbutidas = {
  'folha.salario_minimo': {
    rotulo: 'Salário mínimo nacional',
    unidade: 'centavos',
    dataDoFato: 'competencia',
    valores: [
      de('2024-01-01', '2024-12-31', 141_200, [['decreto11864', 'art. 1º']]),
      de('2025-01-01', '2025-12-31', 151_800, [['decreto12342', 'art. 1º']]),
      de('2026-01-01', '2026-12-31', 162_100, [['decreto12797', 'art. 1º']]),
      aConfirmar('2027-01-01'),
    ],
  },
  'folha.inss_empregado.tabela': {
    rotulo: 'Tabela do INSS do empregado',
    unidade: 'tabela',
    dataDoFato: 'competencia',
    valores: [
      de('2024-01-01', '2024-12-31', tabelaDoInss(141_200, 266_668, 400_003, 778_602), [['portaria2de2024']]),
      de('2025-01-01', '2025-12-31', tabelaDoInss(151_800, 279_388, 419_083, 815_741), [['portaria6de2025']]),
      de('2026-01-01', '2026-12-31', tabelaDoInss(162_100, 290_284, 435_427, 847_555), [['portaria13de2026']]),
      aConfirmar('2027-01-01'),
    ],
  },
  'folha.salario_familia': {
    rotulo: 'Salário-família: teto e cota',
    unidade: 'tabela',
    dataDoFato: 'competencia',
    valores: [
      de('2024-01-01', '2024-12-31', { teto_centavos: 181_926, cota_centavos: 6_204 }, [['portaria2de2024']]),
      de('2025-01-01', '2025-12-31', { teto_centavos: 190_604, cota_centavos: 6_500 }, [['portaria6de2025']]),
      de('2026-01-01', '2026-12-31', { teto_centavos: 198_038, cota_centavos: 6_754 }, [['portaria13de2026']]),
      aConfirmar('2027-01-01'),
    ],
  },
  'folha.irrf.tabela_mensal': {
    rotulo: 'Tabela mensal do IRRF',
    unidade: 'tabela',
    dataDoFato: 'pagamento',
    valores: [
      de(
        '2023-05-01',
        '2024-01-31',
        tabelaDoIrrf(52_800, [
          [211_200, 0, 0],
          [282_665, 75_000, 15_840],
          [375_105, 150_000, 37_040],
          [466_468, 225_000, 65_173],
          [null, 275_000, 88_496],
        ]),
        [['lei14663']],
      ),
      de(
        '2024-02-01',
        '2025-04-30',
        tabelaDoIrrf(56_480, [
          [225_920, 0, 0],
          [282_665, 75_000, 16_944],
          [375_105, 150_000, 38_144],
          [466_468, 225_000, 66_277],
          [null, 275_000, 89_600],
        ]),
        [['lei14848']],
      ),
      de(
        '2025-05-01',
        null,
        tabelaDoIrrf(60_720, [
          [242_880, 0, 0],
          [282_665, 75_000, 18_216],
          [375_105, 150_000, 39_416],
          [466_468, 225_000, 67_549],
          [null, 275_000, 90_873],
        ]),
        [['lei15191']],
      ),
    ],
  },
  'folha.irrf.reducao_mensal': {
    rotulo: 'Redução mensal do IRRF',
    explicacao_simples:
      'Até o primeiro limite a redução zera o imposto; dali até o segundo ela é a parcela menos o fator vezes o rendimento.',
    unidade: 'tabela',
    dataDoFato: 'pagamento',
    valores: [
      de(
        '2026-01-01',
        null,
        {
          isento_ate_centavos: 500_000,
          reducao_maxima_centavos: 31_289,
          ate_centavos: 735_000,
          parcela_centavos: 97_862,
          fator: 133_145,
        },
        [['lei15270'], ['lei9250', 'art. 3º-A']],
      ),
    ],
  },
  'beneficios.bilhete_unico_intermunicipal.limite_de_renda': {
    rotulo: 'Limite de renda do Bilhete Único Intermunicipal (RJ)',
    unidade: 'tabela',
    dataDoFato: 'competencia',
    valores: [de('2023-07-12', null, { limite_centavos: 320_520, desde: '2023-07-12' }, [['decisaoDoBui']])],
  },
  'folha.fgts.aliquota': {
    rotulo: 'FGTS do mês',
    unidade: 'percentual',
    dataDoFato: 'competencia',
    valores: [jaValia(80_000, [['lei8036', 'art. 15']])],
  },
  'folha.fgts.aliquota_aprendiz': {
    rotulo: 'FGTS do mês do aprendiz',
    unidade: 'percentual',
    dataDoFato: 'competencia',
    valores: [jaValia(20_000, [['lei8036', 'art. 15, § 7º']])],
  },
  'folha.fgts.multa_rescisoria': {
    rotulo: 'Multa do FGTS na rescisão (%)',
    unidade: 'tabela',
    valores: [jaValia({ semJustaCausa: 40, culpaReciprocaOuForcaMaior: 20 }, [['lei8036', 'art. 18, §§ 1º e 2º']])],
  },
  'folha.inss_patronal.contribuinte_individual': {
    rotulo: 'INSS da empresa sobre contribuinte individual',
    unidade: 'percentual',
    dataDoFato: 'competencia',
    valores: [jaValia(200_000, [['lei8212', 'art. 22, III']])],
  },
  'folha.simples.cpp_fora_do_das_anexo_iv': {
    rotulo: 'Anexo IV do Simples paga o INSS da empresa fora do DAS',
    unidade: 'booleano',
    dataDoFato: 'competencia',
    valores: [jaValia(true, [['lc123', 'art. 18, § 5º-C']])],
  },
  'rpa.contribuinte_individual.desconto_inss': {
    rotulo: 'INSS descontado do contribuinte individual',
    unidade: 'percentual',
    dataDoFato: 'competencia',
    valores: [
      jaValia(110_000, [
        ['lei8212', 'arts. 21 e 30, § 4º'],
        ['lei10666', 'art. 4º'],
      ]),
    ],
  },
}
