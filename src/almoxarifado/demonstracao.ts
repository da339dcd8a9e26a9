/*
 * Turns a fixed table of assets into 'ativos' documents for the demonstration. Ids and asset
 * numbers come from the position in the table, and purchase dates are counted back from the day
 * received, so the ages stay the same whenever it is generated.
 */
import { somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Ativo } from './tipos'

/**
 * The last two digits are the centavos: 96_000_00 is 96,000.00. Inserting a row in the middle
 * renumbers the ones after it.
 */
const BENS: [categoria: string, centavos: number, mesesDeUso: number, mais?: Partial<Ativo>][] = [
  ['Veículo de ronda', 96_000_00, 30],
  ['Moto de supervisão', 21_000_00, 14],
  ['Notebook', 6_000_00, 20],
  ['Notebook', 5_400_00, 8],
  ['Impressora', 2_400_00, 64],
  ['Rádio comunicador', 1_200_00, 26],
  ['Rádio comunicador', 1_200_00, 26],
  ['Câmera corporal', 3_600_00, 11],
  ['Lavadora de piso', 18_000_00, 22],
  ['Enceradeira', 2_880_00, 40],
  ['Mesa de reunião', 4_200_00, 48],
  ['Ar-condicionado', 3_960_00, 17],
  ['Bebedouro', 1_500_00, 6, { propriedade: 'locado' }],
]

export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    BENS.map(([categoria, valorAquisicaoCentavos, mesesDeUso, mais], i) => {
      const numero = String(i + 1).padStart(4, '0')
      // mais comes after the defaults so that it can replace them, as 'locado' does with
      // propriedade. For hoje 2027-01-04 and 30 months of use, the purchase date is 2024-07-10.
      return documento<Ativo>('ativos', {
        id: `bem-${numero}`,
        patrimonio: `PAT-${numero}`,
        categoria,
        valorAquisicaoCentavos,
        estado: 'disponivel',
        posseTipo: 'almoxarifado',
        propriedade: 'empresa',
        ...mais,
        dataAquisicao: somarMeses(`${hoje.slice(0, 7)}-10`, -mesesDeUso),
      })
    }),
}
