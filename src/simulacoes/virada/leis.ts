import type { Dia, Mes } from '@/data/calendario/dias'
import { DE_2026, type Tabelas } from '../salarios/leis'

/* As de 2027 são inventadas: o mínimo publica-se a 4 de janeiro, e as tabelas a 12, todos para valerem desde o dia 1º. */

export const MINIMO_EM_2027: Dia = '2027-01-04'
export const TABELAS_EM_2027: Dia = '2027-01-12'

export const DE_2027: Tabelas = {
  minimo: 1717_00,
  inss: [
    [0, 1717_00, 0.075],
    [1717_00, 3018_95, 0.09],
    [3018_95, 4528_44, 0.12],
    [4528_44, 8814_57, 0.14],
  ],
  familia: [2059_60, 70_24],
  irrf: {
    simplificado: 630_00,
    faixas: [
      [2520_00, 0, 0],
      [2932_00, 0.075, 189_00],
      [3890_00, 0.15, 408_90],
      [4840_00, 0.225, 700_65],
      [Infinity, 0.275, 942_65],
    ],
  },
}

/** As de um mês ou de um dia, pelo que já se tinha publicado noutro. */
export function tabelasEm(quando: Mes | Dia, hoje: Dia): Tabelas {
  const em2027 = (publicadas: Dia) => (quando >= '2027' && hoje >= publicadas ? DE_2027 : DE_2026)
  return { ...em2027(TABELAS_EM_2027), minimo: em2027(MINIMO_EM_2027).minimo }
}

const emMilionesimos = (taxa: number) => Math.round(taxa * 1_000_000)

/** O que a plataforma publica, como o console o guarda. */
const { inss, irrf, familia } = DE_2027
export const PUBLICADAS = {
  'folha.inss_empregado.tabela': {
    teto_centavos: inss.at(-1)![1],
    faixas: inss.map(([, ate, taxa]) => ({ ate_centavos: ate, aliquota: emMilionesimos(taxa) })),
  },
  'folha.salario_familia': { teto_centavos: familia[0], cota_centavos: familia[1] },
  'folha.irrf.tabela_mensal': {
    dependente_centavos: 18_959,
    simplificado_centavos: irrf.simplificado,
    faixas: irrf.faixas.map(([ate, taxa, deduz]) => ({
      ...{ ate_centavos: Number.isFinite(ate) ? ate : null, aliquota: emMilionesimos(taxa), deduzir_centavos: deduz },
    })),
  },
}
