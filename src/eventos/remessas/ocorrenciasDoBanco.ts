/** As ocorrências que o banco devolve em cada pagamento (campo G059 da FEBRABAN). */
const OCORRENCIAS: Readonly<Record<string, string>> = {
  '00': 'Crédito ou débito efetivado',
  '01': 'Insuficiência de fundos: débito não efetuado',
  '02': 'Crédito ou débito cancelado pelo pagador ou credor',
  '03': 'Débito autorizado pela agência: efetuado',
  AA: 'Controle inválido',
  AB: 'Tipo de operação inválido',
  AC: 'Tipo de serviço inválido',
  AD: 'Forma de lançamento inválida',
  AE: 'Tipo ou número de inscrição inválido',
  AF: 'Código de convênio inválido',
  AG: 'Agência, conta corrente ou dígito inválido',
  AH: 'Número sequencial do registro no lote inválido',
  AI: 'Código de segmento de detalhe inválido',
  AJ: 'Tipo de movimento inválido',
  AK: 'Código da câmara de compensação do banco do favorecido inválido',
  AL: 'Código do banco do favorecido inválido',
  AM: 'Agência mantenedora da conta do favorecido inválida',
  AN: 'Conta do favorecido ou dígito inválido',
  AO: 'Nome do favorecido não informado',
  AP: 'Data do lançamento inválida',
  AQ: 'Tipo ou quantidade da moeda inválido',
  AR: 'Valor do lançamento inválido',
  AS: 'Aviso ao favorecido: identificação inválida',
  AT: 'Tipo ou número de inscrição do favorecido inválido',
  AU: 'Logradouro do favorecido não informado',
  AV: 'Número do local do favorecido não informado',
  AW: 'Cidade do favorecido não informada',
  AX: 'CEP ou complemento do favorecido inválido',
  AY: 'Sigla do estado do favorecido inválida',
  AZ: 'Código ou nome do banco depositário inválido',
  BA: 'Código ou nome da agência depositária não informado',
  BB: 'Seu número inválido',
  BC: 'Nosso número inválido',
  BD: 'Inclusão efetuada com sucesso',
  BE: 'Alteração efetuada com sucesso',
  BF: 'Exclusão efetuada com sucesso',
  BG: 'Agência ou conta impedida legalmente',
  HA: 'Lote não aceito',
  HB: 'Inscrição da empresa inválida para o contrato',
  HC: 'Convênio com a empresa inexistente ou inválido para o contrato',
  HD: 'Agência ou conta da empresa inexistente ou inválida para o contrato',
  HE: 'Tipo de serviço inválido para o contrato',
  HF: 'Conta corrente da empresa com saldo insuficiente',
  HG: 'Lote de serviço fora de sequência',
  HH: 'Lote de serviço inválido',
  HI: 'Arquivo não aceito',
  HJ: 'Tipo de registro inválido',
  HK: 'Código de remessa ou retorno inválido',
  HL: 'Versão de leiaute inválida',
  H1: 'Arquivo sem trailer',
  H4: 'Retorno de crédito não pago',
  TA: 'Lote não aceito: totais do lote com diferença',
  YB: 'Identificador de registro opcional inválido',
  YC: 'Código padrão inválido',
  YD: 'Código de ocorrência inválido',
  YE: 'Complemento de ocorrência inválido',
  ZA: 'Agência ou conta do favorecido substituída',
  ZB: 'Nome do favorecido diverge do da Receita Federal',
  ZC: 'Confirmação de antecipação de valor',
  ZD: 'Antecipação parcial de valor',
  ZI: 'Beneficiário divergente',
}

/** O dinheiro saiu. */
const PAGAS: ReadonlySet<string> = new Set(['00', '03'])
/** Aceito, e espera o dia; as que começam por Z só informam, também num Pix pago. */
const ACEITAS: ReadonlySet<string> = new Set(['BD', 'BE'])
const soInforma = (codigo: string): boolean => codigo.startsWith('Z')

export interface VeredictoDoBanco {
  situacao: 'pago' | 'rejeitado' | 'agendado'
  motivo: string
}

/** Um código que não se conhece recusa: nada passa por pago sem que o banco o diga. */
export function situacaoDasOcorrencias(codigos: readonly string[]): VeredictoDoBanco {
  if (!codigos.length) return { situacao: 'agendado', motivo: 'sem ocorrência informada pelo banco' }
  const motivo = codigos.map(codigo => OCORRENCIAS[codigo] ?? `código ${codigo} (não consta no manual)`).join(' · ')
  const conhecida = (codigo: string) =>
    PAGAS.has(codigo) || ACEITAS.has(codigo) || (soInforma(codigo) && codigo in OCORRENCIAS)
  if (!codigos.every(conhecida)) return { situacao: 'rejeitado', motivo }
  return { situacao: codigos.some(codigo => PAGAS.has(codigo)) ? 'pago' : 'agendado', motivo }
}
