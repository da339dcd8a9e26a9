/*
 * Takes the pay for maternity leave out of the items that count as salary and gives it an item of
 * its own, leaving the total as it was. The period picks one of two sets of codes, and
 * pagaAMaternidade tests a rubrica against the same set that comSalarioMaternidade quotes when it
 * has none.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { somaDe } from '@/data/empresa/somaDe'
import { GANHOS_PELOS_DIAS } from '@/folha/calculo/ganhosDaConta'
import type { VerbaDaFolha } from '@/folha/verbas'
import { localDaCorrecao } from '../montagem/local'
import { comValor } from './demonstrativos'
import { type Demonstrativo, ehAnual, type ItemDaFolha } from './periodo'

interface ComoVai {
  natureza: string
  inss: string
  irrf: string
  fgts: string
  /** De onde ela sai; a primeira dá nome ao item dela. */
  verbas: readonly [VerbaDaFolha, ...VerbaDaFolha[]]
}

const NO_MES: ComoVai = { natureza: '4050', inss: '21', irrf: '11', fgts: '11', verbas: GANHOS_PELOS_DIAS }
const NO_DECIMO: ComoVai = { natureza: '4051', inss: '22', irrf: '12', fgts: '12', verbas: ['decimoTerceiro'] }

const comoVai = (perApur: string): ComoVai => (ehAnual(perApur) ? NO_DECIMO : NO_MES)

export function pagaAMaternidade(rubrica: DadosDaRubrica, perApur: string): boolean {
  const { natureza, inss, irrf, fgts } = comoVai(perApur)
  const { natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS } = rubrica
  return natRubr === natureza && tpRubr === '1' && codIncCP === inss && codIncIRRF === irrf && codIncFGTS === fgts
}

/** Os dias da licença saem do salário e do que conta como ele, na proporção de cada um, e a soma não muda. */
export function comSalarioMaternidade(
  demonstrativo: Demonstrativo,
  rubrica: DadosDaRubrica | undefined,
  coletor: ColetorDePendencias,
): Demonstrativo {
  const { nome, itens, perApur, salarioMaternidade } = demonstrativo
  if (!salarioMaternidade) return demonstrativo
  const { natureza, inss, irrf, fgts, verbas } = comoVai(perApur)
  // An item with its own codRubr enters only through contaComoSalario; the list of verbas decides
  // just for those without one.
  const ehFixo = ({ verba, codRubr, contaComoSalario }: ItemDaFolha) =>
    contaComoSalario || (!codRubr && verbas.includes(verba))
  if (!rubrica) {
    coletor.impede(
      'rubrica.maternidade',
      `${nome}: falta a rubrica do salário-maternidade, e sem ela a guia não o deduz. Na aba Rubricas, crie um provento de natureza ${natureza}, com INSS ${inss}, IRRF ${irrf} e FGTS ${fgts}, valendo neste mês.`,
      localDaCorrecao.central('rubricas'),
    )
    return demonstrativo
  }
  let fixo = somaDe(itens.filter(ehFixo), item => item.vrRubrCentavos)
  // The leave can't take more than the salary items hold, so none of them is driven below zero by
  // the cap itself.
  let aTirar = Math.min(fixo, salarioMaternidade)
  // Built before the loop below, which runs aTirar down.
  const daLicenca: ItemDaFolha = { verba: verbas[0], codRubr: rubrica.codRubr, vrRubrCentavos: aTirar }
  const outros = itens.map(item => {
    if (!ehFixo(item)) return item
    // Each share is rounded against what is still left, so no cent is lost: 1000 out of three
    // items of 1000 takes 333, then 334 (667 of 2000), then 333.
    const parte = Math.round((item.vrRubrCentavos * aTirar) / fixo)
    fixo -= item.vrRubrCentavos
    aTirar -= parte
    return { ...item, vrRubrCentavos: item.vrRubrCentavos - parte }
  })
  return { ...demonstrativo, itens: comValor([daLicenca, ...outros]) }
}
