/**
 * Turns the codes a bank returns for one payment into a single verdict: paid, rejected or
 * scheduled, with a readable reason. Each code is looked up first among the bank's own meanings
 * and then in the common table, which gives a text and an effect. The effects of all the codes are
 * then weighed together, with doubt and refusal ahead of payment. A rejection is marked uncertain
 * when the bank may still pay, so that callers can avoid sending the money a second time.
 */
type Ocorrencias = Readonly<Record<string, string>>

/**
 * As ocorrências que o banco devolve em cada pagamento (campo G059 da FEBRABAN) e as recusas de um Pix. PD não está cá: um banco
 * recusa com ele, outro espera uma assinatura.
 */
const OCORRENCIAS: Ocorrencias = {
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
  PA: 'Pix não efetivado',
  PB: 'Erro no banco de quem recebe',
  PC: 'Conta encerrada no banco de quem recebe',
  PE: 'A conta de quem recebe não aceita este pagamento',
  PF: 'CPF ou CNPJ não é o do titular da conta',
  PG: 'CPF ou CNPJ de quem recebe incorreto',
  PH: 'Recusado pelo banco de quem recebe',
  PI: 'Banco do pagador inválido',
  PJ: 'Chave Pix não cadastrada',
  PK: 'QR Code inválido ou vencido',
  PL: 'Forma de iniciação inválida',
  PM: 'Chave Pix inválida',
  PN: 'Chave Pix não informada',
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

/** O que um banco diz com letras só dele, ou com as da FEBRABAN noutro sentido. */
const DE_CADA_BANCO: Readonly<Record<string, { aceitas: Ocorrencias; recusadas: Ocorrencias }>> = {
  '237': {
    aceitas: { '5A': 'Agendado, à espera da autorização da lista' },
    recusadas: { '5B': 'Pagamento da lista não autorizado', '5F': 'Lista vencida e não autorizada' },
  },
  '341': {
    aceitas: {
      AE: 'Data de pagamento alterada',
      BD: 'Pagamento agendado',
      BE: 'Agendado com outra forma',
      IR: 'Pagamento alterado',
      LA: 'Data de pagamento do lote alterada',
    },
    recusadas: {
      AG: 'Número do lote inválido',
      BI: 'CPF ou CNPJ do favorecido inválido',
      CD: 'CPF ou CNPJ diferente do que consta no banco',
      CE: 'Pagamento cancelado',
      CF: 'Valor inválido',
      CI: 'CPF ou CNPJ inválido',
      CN: 'Conta não cadastrada',
      DV: 'Devolvido pelo banco do favorecido',
      HM: 'Erro no cabeçalho do arquivo',
      IM: 'Tipo e forma de pagamento incompatíveis',
      IN: 'Banco ou agência não cadastrados',
      LC: 'Lote de pagamentos cancelado',
      NA: 'Cancelado por falta de autorização',
      NR: 'Operação não realizada',
      RJ: 'Registro rejeitado',
      SS: 'Cancelado por falta de saldo ou pelo limite do dia',
      TI: 'Titularidade inválida',
    },
  },
}

/** O dinheiro saiu. */
const PAGAS: ReadonlySet<string> = new Set(['00', '03'])
/** Aceito, e espera o dia. */
const ACEITAS: ReadonlySet<string> = new Set(['BD', 'BE'])

/**
 * What one code says about the money. 'informa' neither pays nor refuses, and 'nao-se-sabe' is
 * kept apart from 'recusa' because it makes the verdict uncertain.
 */
type Efeito = 'paga' | 'aceita' | 'recusa' | 'informa' | 'nao-se-sabe'

/**
 * Expects a code that is in the common table. Refusal is the default, so a new entry there counts
 * as a refusal unless it begins with Z or is also added to PAGAS or ACEITAS.
 */
function efeitoParaTodos(codigo: string): Efeito {
  if (PAGAS.has(codigo)) return 'paga'
  if (ACEITAS.has(codigo)) return 'aceita'
  // As que começam por Z só informam, também num Pix pago.
  return codigo.startsWith('Z') ? 'informa' : 'recusa'
}

/**
 * The bank's own table must be asked first, because the same letters can have opposite effects: AE
 * from bank 341 is a changed payment date and counts as accepted, while from a bank without its
 * own entry it is an invalid registration and counts as refused.
 */
function lerOcorrencia(codigo: string, bancoCodigo: string): { texto: string; efeito: Efeito } {
  // A bank without its own table yields two undefined lists, and the optional lookups below fall
  // through to the common one.
  const { aceitas, recusadas } = DE_CADA_BANCO[bancoCodigo] ?? {}
  const aceita = aceitas?.[codigo]
  if (aceita) return { texto: aceita, efeito: 'aceita' }
  const recusada = recusadas?.[codigo]
  if (recusada) return { texto: recusada, efeito: 'recusa' }
  const texto = OCORRENCIAS[codigo]
  // An unlisted code keeps its letters in the text, so the person can look it up or ask the bank
  // about it.
  return texto
    ? { texto, efeito: efeitoParaTodos(codigo) }
    : { texto: `código ${codigo} (não consta no manual)`, efeito: 'nao-se-sabe' }
}

/**
 * The verdict on one payment, drawn from all its codes together. The reason joins their texts in
 * the order the bank gave them.
 */
export interface VeredictoDoBanco {
  situacao: 'pago' | 'rejeitado' | 'agendado'
  motivo: string
  /** O banco ainda pode pagar este "rejeitado": quem o devolvesse à fila pagava-o duas vezes. */
  incerto?: true
}

/** Um código que não se conhece recusa: nada passa por pago sem que o banco o diga. */
export function situacaoDasOcorrencias(codigos: readonly string[], bancoCodigo: string): VeredictoDoBanco {
  // No code at all is neither payment nor refusal, so the payment goes on waiting. The weighing
  // below would also end in 'agendado', but with an empty reason.
  if (!codigos.length) return { situacao: 'agendado', motivo: 'sem ocorrência informada pelo banco' }
  const lidas = codigos.map(codigo => lerOcorrencia(codigo, bancoCodigo))
  const motivo = lidas.map(({ texto }) => texto).join(' · ')
  // From here on, neither the order nor the repetition of codes matters, just which effects are
  // present.
  const efeitos = new Set(lidas.map(({ efeito }) => efeito))
  // Must come before the other tests: ['00', 'Q7'] is uncertain even though 00 alone would be
  // paid.
  if (efeitos.has('nao-se-sabe')) return { situacao: 'rejeitado', motivo, incerto: true }
  if (efeitos.has('recusa')) {
    // A refusal beside an acceptance or a payment contradicts itself. ['AL'] is a plain rejection,
    // while ['BD', 'AL'] is a rejection marked uncertain.
    const tambemAceita = efeitos.has('aceita') || efeitos.has('paga')
    // Spreading false adds nothing, so a certain rejection has no incerto key at all, rather than
    // one set to false.
    return { situacao: 'rejeitado', motivo, ...(tambemAceita && { incerto: true }) }
  }
  // Payment wins over scheduling and over mere information: ['00', 'ZB'] is paid, while ['ZB']
  // alone stays scheduled, because nothing in it says that the money left.
  return { situacao: efeitos.has('paga') ? 'pago' : 'agendado', motivo }
}
