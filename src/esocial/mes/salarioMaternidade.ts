import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { somaDe } from '@/data/empresa/somaDe'
import { localDaCorrecao } from '../montagem/local'
import type { ColetorDePendencias } from '../pendencia'
import { comValor } from './demonstrativos'
import type { Demonstrativo, ItemDaFolha } from './periodo'

const NATUREZA = '4050'

export const pagaAMaternidade = ({ natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS }: DadosDaRubrica): boolean =>
  natRubr === NATUREZA && tpRubr === '1' && codIncCP === '21' && codIncIRRF === '11' && codIncFGTS === '11'

const ehFixo = ({ verba, codRubr }: ItemDaFolha) =>
  !codRubr && ['salarioBase', 'periculosidade', 'insalubridade'].includes(verba)

/** Os dias da licença saem do salário e dos adicionais de risco, na proporção de cada um, e a soma não muda. */
export function comSalarioMaternidade(
  demonstrativo: Demonstrativo,
  rubrica: DadosDaRubrica | undefined,
  coletor: ColetorDePendencias,
): Demonstrativo {
  const { nome, itens, salarioMaternidade } = demonstrativo
  if (!salarioMaternidade) return demonstrativo
  if (!rubrica) {
    coletor.impede(
      'rubrica.maternidade',
      `${nome}: falta a rubrica do salário-maternidade, e sem ela a guia não o deduz. Na aba Rubricas, crie um provento de natureza ${NATUREZA}, com INSS 21, IRRF 11 e FGTS 11, valendo neste mês.`,
      localDaCorrecao.central('rubricas'),
    )
    return demonstrativo
  }
  let fixo = somaDe(itens.filter(ehFixo), item => item.vrRubrCentavos)
  let aTirar = Math.min(fixo, salarioMaternidade)
  const daLicenca: ItemDaFolha = { verba: 'salarioBase', codRubr: rubrica.codRubr, vrRubrCentavos: aTirar }
  const outros = itens.map(item => {
    if (!ehFixo(item)) return item
    const parte = Math.round((item.vrRubrCentavos * aTirar) / fixo)
    fixo -= item.vrRubrCentavos
    aTirar -= parte
    return { ...item, vrRubrCentavos: item.vrRubrCentavos - parte }
  })
  return { ...demonstrativo, itens: comValor([daLicenca, ...outros]) }
}
