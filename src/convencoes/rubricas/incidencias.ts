/* Os códigos de incidência em vigor. Os de suspensão por processo ficam de fora: pedem o S-1070. */

type Textos = Readonly<Record<string, string>>

/**
 * Keys are text: 11 becomes "11", but 00 and 01 need quotes to keep the zero. Integer-like keys
 * come first when an object is listed, so Object.keys gives 11 to 51 and then 00 and 01, whatever
 * the order written here.
 */
const PREVIDENCIA: Textos = {
  '00': 'Não é base de cálculo',
  '01': 'Não é base, por acordo internacional',
  11: 'Base mensal',
  12: 'Base do 13º salário',
  13: 'Base exclusiva do empregador, mensal',
  14: 'Base exclusiva do empregador, 13º salário',
  15: 'Base exclusiva do segurado, mensal',
  16: 'Base exclusiva do segurado, 13º salário',
  21: 'Salário-maternidade mensal, pago pelo empregador',
  22: 'Salário-maternidade do 13º, pago pelo empregador',
  25: 'Salário-maternidade mensal, pago pelo INSS',
  26: 'Salário-maternidade do 13º, pago pelo INSS',
  31: 'Contribuição descontada do segurado, mensal',
  32: 'Contribuição descontada do segurado, 13º salário',
  34: 'Contribuição descontada para o SEST',
  35: 'Contribuição descontada para o SENAT',
  51: 'Salário-família',
}

/** A Tabela 21. */
const IMPOSTO_DE_RENDA: Textos = {
  9: 'Só transita pela folha, sem imposto de renda',
  11: 'Tributável: Remuneração mensal',
  12: 'Tributável: 13º salário',
  13: 'Tributável: Férias',
  14: 'Tributável: PLR',
  31: 'Retenção: Remuneração mensal',
  32: 'Retenção: 13º salário',
  33: 'Retenção: Férias',
  34: 'Retenção: PLR',
  41: 'Dedução: Previdência Social Oficial - PSO - Remuneração mensal',
  42: 'Dedução: PSO - 13º salário',
  43: 'Dedução: PSO - Férias',
  46: 'Dedução: Previdência complementar - Salário mensal',
  47: 'Dedução: Previdência complementar - 13º salário',
  48: 'Dedução: Previdência complementar - Férias',
  51: 'Dedução: Pensão alimentícia - Remuneração mensal',
  52: 'Dedução: Pensão alimentícia - 13º salário',
  53: 'Dedução: Pensão alimentícia - Férias',
  54: 'Dedução: Pensão alimentícia - PLR',
  61: 'Dedução: Fundo de Aposentadoria Programada Individual - FAPI - Remuneração mensal',
  62: 'Dedução: Fundo de Aposentadoria Programada Individual - FAPI - 13º salário',
  63: 'Dedução: Fundação de previdência complementar do servidor público - Remuneração mensal',
  64: 'Dedução: Fundação de previdência complementar do servidor público - 13º salário',
  65: 'Dedução: Fundação de previdência complementar do servidor público - Férias',
  66: 'Dedução: Fundo de Aposentadoria Programada Individual - FAPI - Férias',
  67: 'Dedução: Plano privado coletivo de assistência à saúde',
  68: 'Dedução: Desconto simplificado mensal',
  70: 'Isento: Parcela isenta 65 anos - Remuneração mensal',
  71: 'Isento: Parcela isenta 65 anos - 13º salário',
  72: 'Isento: Diárias',
  73: 'Isento: Ajuda de custo',
  74: 'Isento: Indenização e rescisão de contrato, inclusive a título de PDV e acidentes de trabalho',
  75: 'Isento: Abono pecuniário',
  76: 'Isento: Rendimento de beneficiário com moléstia grave ou acidente em serviço - Remuneração mensal',
  77: 'Isento: Rendimento de beneficiário com moléstia grave ou acidente em serviço - 13º salário',
  79: 'Isento: Outras isenções',
  700: 'Isento: Auxílio moradia',
  701: 'Isento: Parte não tributável do valor de serviço de transporte de passageiros ou cargas',
  702: 'Isento: Bolsa médico residente - remuneração mensal',
  703: 'Isento: Bolsa médico residente - 13º salário',
  704: 'Isento: Juros de mora recebidos, devidos pelo atraso no pagamento de remuneração por exercício de emprego, cargo ou função',
}

/**
 * A code has meaning only together with its field: 31 is the eConsignado discount here, a
 * contribution withheld from the insured in PREVIDENCIA and a withholding on monthly pay in
 * IMPOSTO_DE_RENDA.
 */
const FGTS: Textos = {
  '00': 'Não é base de cálculo',
  11: 'Base mensal',
  12: 'Base do 13º salário',
  21: 'Base do aviso prévio indenizado',
  31: 'Desconto do eConsignado',
}

/**
 * The keys are the names of the fields that hold the codes. The types and the list below derive
 * from them, so a new entry here also becomes required in Incidencias and is compared by
 * mesmasIncidencias.
 */
export const INCIDENCIAS = {
  codIncCP: { tributo: 'INSS', textos: PREVIDENCIA },
  codIncIRRF: { tributo: 'IRRF', textos: IMPOSTO_DE_RENDA },
  codIncFGTS: { tributo: 'FGTS', textos: FGTS },
}

export type CampoDeIncidencia = keyof typeof INCIDENCIAS
export type Incidencias = Record<CampoDeIncidencia, string>

/**
 * Object.keys is typed as string[], hence the cast. The order is the one written in INCIDENCIAS,
 * since these names are not integer-like.
 */
export const CAMPOS_DE_INCIDENCIA = Object.keys(INCIDENCIAS) as CampoDeIncidencia[]

/**
 * Matches the code exactly: for codIncIRRF "9" has a text and "09" gives null, while for codIncCP
 * "00" has one and "0" gives null.
 */
export function textoDaIncidencia(campo: CampoDeIncidencia, codigo = ''): string | null {
  const { textos } = INCIDENCIAS[campo]
  // hasOwn keeps out names inherited from Object.prototype: a plain lookup of "constructor" would
  // return a function. It also backs the non-null mark.
  return Object.hasOwn(textos, codigo) ? textos[codigo]! : null
}

/**
 * Compares raw text, so "0" and "00" differ. A field absent from both sides counts as equal, and
 * absent from one side as different.
 */
export const mesmasIncidencias = (a: Partial<Incidencias>, b: Partial<Incidencias>): boolean =>
  CAMPOS_DE_INCIDENCIA.every(campo => a[campo] === b[campo])
