/*
 * Builds the system's own rubrica for each verba out of one compact table of code, nature and
 * incidences. The label and the side of the payslip come from the verba definitions, so they are
 * not repeated here. The result is offered both as a list, in the order the table is written, and
 * as a lookup by verba. Since the table is typed as a full record, a new verba does not compile
 * until it has a row.
 */
import { VERBAS_DA_FOLHA, type VerbaDaFolha } from '@/folha/verbas'
import type { Incidencias } from './incidencias'

export const TABELA_DE_RUBRICAS_DO_SISTEMA = 'TARVO'

/**
 * `observacao` can only be null here, although it is kept as a field so that standard rows have it
 * too.
 */
export interface RubricaPadrao extends Incidencias {
  verba: VerbaDaFolha
  codRubr: string
  dscRubr: string
  natRubr: string
  tpRubr: string
  observacao: null
}

/**
 * The order is CP, IRRF, FGTS, with the income tax in the middle. All three are plain strings, so
 * a swap would compile unnoticed: '00', '11', '00' means income tax only.
 */
const incide = (codIncCP: string, codIncIRRF: string, codIncFGTS: string) => ({ codIncCP, codIncIRRF, codIncFGTS })
/**
 * These shared objects are spread into each rubrica, never referenced from it. Changing one
 * changes the codes of each verba that uses it, and SALARIAL also feeds the classes gratificacao
 * and descontoSalarial of manual launches.
 */
const SALARIAL = incide('11', '11', '11')
const NAO_INCIDE = incide('00', '9', '00')
const INDENIZACAO = incide('00', '74', '00')

// O código vai ao governo e nunca muda. Na mesma natureza, a verba mais comum vem primeiro: é a referência das outras.
const LINHAS: Record<VerbaDaFolha, [codigo: string, natureza: string, Incidencias]> = {
  salarioBase: ['001', '1000', SALARIAL],
  periculosidade: ['002', '1203', SALARIAL],
  insalubridade: ['003', '1202', SALARIAL],
  adicionalNoturno: ['004', '1205', SALARIAL],
  horaExtra: ['005', '1003', SALARIAL],
  horaExtraDomFer: ['006', '1003', SALARIAL],
  dsr: ['007', '1012', SALARIAL],
  salarioFamilia: ['008', '1409', incide('51', '9', '00')],
  gratificacao: ['009', '1211', SALARIAL],
  premio: ['010', '2501', incide('00', '11', '00')],
  reembolso: ['011', '1629', NAO_INCIDE],
  diferencaSalarial: ['012', '1000', SALARIAL],
  horaExtraAnterior: ['013', '1003', SALARIAL],
  noturnoAnterior: ['014', '1205', SALARIAL],
  dsrAnterior: ['015', '1012', SALARIAL],
  estornoDeFaltas: ['016', '1099', SALARIAL],
  estornoDeAfastamento: ['017', '1099', SALARIAL],

  ferias: ['101', '1016', incide('11', '13', '11')],
  tercoFerias: ['102', '1017', incide('11', '13', '11')],
  adiantamentoFerias: ['103', '1015', incide('00', '13', '00')],
  abonoFerias: ['104', '1023', incide('00', '75', '00')],
  dobraDeFerias: ['105', '1024', incide('00', '13', '00')],
  diferencaDeFerias: ['106', '1016', SALARIAL],
  adiantamentoDecimo: ['201', '5504', incide('00', '9', '12')],

  inss: ['501', '9201', incide('31', '41', '00')],
  irrf: ['502', '9203', incide('00', '31', '00')],
  descontoVT: ['503', '9216', NAO_INCIDE],
  descontoVR: ['504', '9241', NAO_INCIDE],
  descontoFaltas: ['505', '9207', SALARIAL],
  faltasAnteriores: ['506', '9207', SALARIAL],
  descontoAvulso: ['507', '9299', NAO_INCIDE],
  afastamentoAnterior: ['508', '9299', SALARIAL],
  pagoAMais: ['509', '9299', SALARIAL],
  descontoSalarial: ['510', '9299', SALARIAL],
  descontoSaldoDoDecimo: ['511', '9214', NAO_INCIDE],
  descontoRecorrente: ['512', '9299', NAO_INCIDE],
  descontoCesta: ['513', '9243', NAO_INCIDE],
  descontoPlanoDeSaude: ['514', '9219', incide('00', '67', '00')],
  descontoPlanoOdontologico: ['515', '9219', incide('00', '67', '00')],
  descontoSeguroDeVida: ['516', '9250', NAO_INCIDE],
  adiantamentoQuinzenal: ['517', '9200', NAO_INCIDE],
  descontoDoMesAnterior: ['518', '9299', NAO_INCIDE],
  adiantamentos: ['519', '9200', NAO_INCIDE],
  descontoCestaForaDoPat: ['520', '9244', NAO_INCIDE],

  inssFerias: ['601', '9201', incide('31', '43', '00')],
  provisaoInssFerias: ['602', '9205', incide('00', '43', '00')],
  irrfFerias: ['603', '9203', incide('00', '33', '00')],
  descontoAdiantamentoFerias: ['604', '9221', incide('00', '13', '00')],

  decimoTerceiro: ['202', '5001', incide('12', '12', '12')],
  saldoDevedorDoDecimo: ['203', '2930', NAO_INCIDE],
  descontoAdiantamentoDecimoAnual: ['651', '9214', incide('00', '9', '12')],
  inssDecimo: ['652', '9201', incide('32', '42', '00')],
  irrfDecimo: ['653', '9203', incide('00', '32', '00')],

  saldoDeSalario: ['301', '6000', SALARIAL],
  avisoPrevioIndenizado: ['302', '6003', incide('00', '74', '21')],
  decimoNaRescisao: ['303', '6002', incide('12', '12', '12')],
  feriasVencidas: ['304', '6007', INDENIZACAO],
  feriasProporcionais: ['305', '6006', INDENIZACAO],
  dobraNaRescisao: ['306', '6004', INDENIZACAO],
  indenizacaoDoArt479: ['307', '6104', INDENIZACAO],
  descontoDoAviso: ['801', '6901', NAO_INCIDE],
  indenizacaoDoArt480: ['802', '6904', NAO_INCIDE],
}

/** Uma rubrica para cada verba. As letras na frente afastam estes códigos dos que a empresa trouxer de outro sistema. */
export const RUBRICAS_PADRAO: readonly Readonly<RubricaPadrao>[] = (Object.keys(LINHAS) as VerbaDaFolha[]).map(
  verba => {
    // For horaExtra, ['005', '1003', SALARIAL] gives the code TV005, nature 1003 and 11 in the
    // three incidences.
    const [codigo, natRubr, incidencias] = LINHAS[verba]
    const { rotulo, lado } = VERBAS_DA_FOLHA[verba]
    // Any side other than 'provento' becomes a discount, so a standard rubrica is never
    // informative. A new kind of side would need its own case here.
    const tpRubr = lado === 'provento' ? '1' : '2'
    // The values are strings or null, so this shallow freeze covers the whole object. The same
    // object is shared by whoever reads it, and a write would throw in module code instead of
    // altering the standard for the rest of the program.
    return Object.freeze({
      verba,
      codRubr: `TV${codigo}`,
      dscRubr: rotulo,
      natRubr,
      tpRubr,
      ...incidencias,
      observacao: null,
    })
  },
)

/**
 * Holds the same frozen objects as the list, not copies. The cast is needed because
 * `Object.fromEntries` loses the verba keys; it holds true because the list was made from one row
 * per verba.
 */
export const RUBRICA_PADRAO_DA_VERBA = Object.fromEntries(
  RUBRICAS_PADRAO.map(rubrica => [rubrica.verba, rubrica]),
) as Readonly<Record<VerbaDaFolha, RubricaPadrao>>
