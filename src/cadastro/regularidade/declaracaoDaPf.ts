/*
 * Turns the text of a Polícia Federal declaration into fields and compares them with the person's
 * record. lerDeclaracaoDaPf keeps two copies of the text with equal positions: labels are searched
 * in the folded one and values are cut from the original. conferirDeclaracao takes a successful
 * reading and returns divergences, whose gravidade decides what follows: temImpedimento looks for
 * a blocking one, and correcoesDoCadastro picks the dates to write. Dates are ISO strings, so
 * plain string comparison is also date order.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'

/** A "Declaração de Tipo e Situação de Pessoa" como a Polícia Federal a emite. */
export interface DeclaracaoLida {
  ok: true
  tipo: string
  situacao: string
  /** 11 dígitos. */
  cpf: string
  nome: string
  uf: string
  /**
   * Absent when the declaration gives no answer, so false means that it gave one other than SIM.
   */
  temBiometriaNaPf?: boolean
  habilitacoes: string[]
  cnvValidadeISO?: Dia
  reciclagemValidadeISO?: Dia
  emitidaEmISO?: Dia
}

export type DeclaracaoDaPf = DeclaracaoLida | { ok: false; motivo: string }

export interface DivergenciaDaPf {
  campo: 'cpf' | 'situacao' | 'tipo' | 'cnv' | 'reciclagem'
  /** "impede": a conferência não se grava. "corrigir": o cadastro fica com o dia da PF. */
  gravidade: 'impede' | 'aviso' | 'corrigir'
  texto: string
  /**
   * Filled only when the PF's date has expired or differs from the record.
   */
  valorDaPf?: Dia
}

const TITULO = /declara[cç][aã]o de tipo e situa[cç][aã]o de pessoa/i
const VALIDADE_DA_CNV = 'Data de Validade da CNV'
const ROTULOS = {
  tipo: 'Tipo',
  situacao: 'Situação',
  cpf: 'CPF',
  nome: 'Nome',
  uf: 'UF de Residência',
  biometria: 'Possui cadastro biométrico junto à Polícia Federal',
  cnv: VALIDADE_DA_CNV,
  reciclagem: 'Data de Validade da Formação/Reciclagem',
} as const

/** Sem acento nem maiúscula, letra por letra: as posições continuam as mesmas do texto. */
const emPlano = (texto: string): string => Array.from(texto, letra => normalizarTexto(letra)[0] ?? letra).join('')

/**
 * Built from the folded label, so it only fits folded text. The required colon keeps the words
 * "tipo" and "situação" in the title from passing for fields.
 */
const comoPadrao = (rotulo: string) => `${emPlano(rotulo).replace(/ /g, '\\s+')}\\s*:`
/**
 * Without the g flag the shared expression keeps no position between calls. Group 1 holds the
 * character before the label, empty at the start of a line; asking for a non-letter there stops a
 * label from matching inside a longer word.
 */
const QUALQUER_ROTULO = new RegExp(
  `(^|\\P{L})(?:${[...Object.values(ROTULOS), 'Habilitações'].map(comoPadrao).join('|')})`,
  'u',
)

/** O que vem depois do rótulo, até o fim da linha ou o próximo rótulo. O PDF pode pôr o valor na linha de baixo. */
function valorDe(texto: string, plano: string, rotulo: string): string {
  const achado = new RegExp(`(?:^|\\P{L})${comoPadrao(rotulo)}\\s*`, 'u').exec(plano)
  if (!achado) return ''
  // The blanks accepted after the colon do not include '|', so a label that ends its line leaves
  // comeco on the separator.
  const comeco = achado.index + achado[0].length
  const cortar = (de: number): string => {
    const fimDaLinha = plano.indexOf('|', de)
    const linha = plano.slice(de, fimDaLinha < 0 ? undefined : fimDaLinha)
    // In 'Tipo: VIGILANTE Situação: ATIVO', what follows the first label is 'vigilante situacao:
    // ativo'. The match is at index 9 with a space in group 1, so 10 characters are cut and
    // trimmed to VIGILANTE.
    const proximo = QUALQUER_ROTULO.exec(linha)
    // O que está colado ao rótulo seguinte ainda é deste valor.
    const tamanho = proximo ? proximo.index + proximo[1]!.length : linha.length
    return texto.slice(de, de + tamanho).trim()
  }
  const naLinha = cortar(comeco)
  // An empty value followed by another label on the same line stays empty; only a label at the end
  // of its line looks further.
  if (naLinha || plano[comeco] !== '|') return naLinha
  const abaixo = cortar(comeco + 1)
  // A colon below means that the line is a field of its own, even one that ROTULOS does not list.
  return abaixo.includes(':') ? '' : abaixo
}

function diaEscrito(texto: string): Dia | undefined {
  // Takes the first date in the text: '05/03/2027' becomes '2027-03-05'. The pattern looks only at
  // digits, so ehDiaIso decides whether the day is accepted.
  const partes = /(\d{2})\/(\d{2})\/(\d{4})/.exec(texto)
  const dia = partes ? `${partes[3]}-${partes[2]}-${partes[1]}` : ''
  return ehDiaIso(dia) ? dia : undefined
}

function lerHabilitacoes(texto: string, plano: string): string[] {
  const de = plano.indexOf('habilitacoes')
  const ate = plano.indexOf(emPlano(VALIDADE_DA_CNV))
  // A missing end label gives -1, which is below any valid start, so the second test covers it
  // too.
  if (de < 0 || ate < de) return []
  return texto
    .slice(de, ate)
    .split('|')
    .map(pedaco => pedaco.replace(/^\s*habilita[cç][oõ]es\s*:?/i, '').trim())
    .filter(pedaco => pedaco.length > 2)
}

const falha = (motivo: string): DeclaracaoDaPf => ({ ok: false, motivo })

/** Lê as linhas do PDF da declaração, juntas por quebras de linha. */
export function lerDeclaracaoDaPf(linhas: string): DeclaracaoDaPf {
  // NFC joins a letter and its accent into one character, which emPlano needs to swap them one for
  // one. Line breaks become '|' without blanks around it, so the end of a line is a single known
  // character.
  const texto = linhas
    .normalize('NFC')
    .replace(/\r/g, '')
    .replace(/\n+/g, '|')
    .replace(/\s*\|\s*/g, '|')
  const titulo = TITULO.exec(texto)
  if (!titulo)
    return falha(
      'Este arquivo não é a Declaração de Tipo e Situação de Pessoa da Polícia Federal. No portal, baixe a declaração da PESSOA (não o cadastro da empresa).',
    )
  const plano = emPlano(texto)
  const valor = (rotulo: keyof typeof ROTULOS) => valorDe(texto, plano, ROTULOS[rotulo])
  const cpf = valor('cpf').replace(/\D/g, '')
  if (cpf.length !== 11)
    return falha('Não achei o CPF na declaração — o arquivo pode estar incompleto ou ser uma digitalização (imagem).')
  const biometria = valor('biometria').toUpperCase()
  return {
    ok: true,
    tipo: valor('tipo').toUpperCase(),
    situacao: valor('situacao').toUpperCase(),
    cpf,
    nome: valor('nome'),
    uf: valor('uf'),
    ...(biometria && { temBiometriaNaPf: biometria === 'SIM' }),
    habilitacoes: lerHabilitacoes(texto, plano),
    cnvValidadeISO: diaEscrito(valor('cnv')),
    reciclagemValidadeISO: diaEscrito(valor('reciclagem')),
    emitidaEmISO: diaEscrito(texto.slice(0, titulo.index)),
  }
}

export interface CadastroConferido {
  nome: string
  cpf?: string | undefined
  cnvValidade?: Dia | undefined
  reciclagemValidade?: Dia | undefined
  conferidoEm?: Dia | undefined
}

interface Validade {
  campo: 'cnv' | 'reciclagem'
  rotulo: string
  daPf: Dia | undefined
  doCadastro: Dia | undefined
}

/** `antiga` é a declaração mais velha do que a última conferência. */
function conferirDia(
  { campo, rotulo, daPf, doCadastro }: Validade,
  { hoje, antiga }: { hoje: Dia; antiga: boolean },
): DivergenciaDaPf[] {
  if (!daPf) return [{ campo, gravidade: 'aviso', texto: `A declaração não traz a ${rotulo}.` }]
  // Keeps only the day part, so a stored value with a time after it still equals the PF's day.
  const guardado = (doCadastro ?? '').slice(0, 10)
  // Comes before the expiry test, so an old paper does not block someone whose record already has
  // a later date. With 2026-01-01 on the paper and 2028-01-01 on record, this warns and keeps
  // 2028. An empty record does not enter here, since no date sorts before ''.
  if (antiga && daPf < guardado) {
    const texto = `${rotulo}: a declaração é anterior à última conferência e ainda diz ${diaBr(daPf)}. O cadastro fica com ${diaBr(guardado)}.`
    return [{ campo, gravidade: 'aviso', texto }]
  }
  // A validity equal to hoje still passes; it blocks from the next day on.
  if (daPf < hoje) {
    const texto = `${rotulo} VENCIDA na Polícia Federal em ${diaBr(daPf)}.`
    return [{ campo, gravidade: 'impede', texto, valorDaPf: daPf }]
  }
  if (guardado === daPf) return []
  const noCadastro = guardado ? `o cadastro diz ${diaBr(guardado)} e` : 'o cadastro está vazio;'
  const texto = `${rotulo}: ${noCadastro} a PF diz ${diaBr(daPf)}.`
  return [{ campo, gravidade: 'corrigir', texto, valorDaPf: daPf }]
}

export function conferirDeclaracao(
  declaracao: DeclaracaoLida,
  cadastro: CadastroConferido,
  hoje: Dia,
): DivergenciaDaPf[] {
  const { tipo, situacao, nome } = declaracao
  const cpf = (cadastro.cpf ?? '').replace(/\D/g, '')
  // Returns at once, because the remaining tests would compare two different people. Both sides
  // hold digits only, so punctuation in the record does not matter. A record without a CPF goes on
  // to the next tests.
  if (cpf && cpf !== declaracao.cpf) {
    const texto = `Esta declaração é de outro CPF (${nome || 'sem nome'}) — não é de ${cadastro.nome}.`
    return [{ campo: 'cpf', gravidade: 'impede', texto }]
  }
  const divergencias: DivergenciaDaPf[] = []
  // An empty field raises nothing here: only a value that was read and is not ATIVO blocks.
  if (situacao && situacao !== 'ATIVO')
    divergencias.push({
      campo: 'situacao',
      gravidade: 'impede',
      texto: `A Polícia Federal informa a situação como ${situacao} — esta pessoa não pode assumir posto de vigilante.`,
    })
  if (tipo && !tipo.includes('VIGILANTE'))
    divergencias.push({
      campo: 'tipo',
      gravidade: 'aviso',
      texto: `A PF classifica como "${tipo}", não como vigilante.`,
    })
  const { emitidaEmISO } = declaracao
  // Strictly earlier: a paper issued on the day of the last check is not old. If either date is
  // missing the result is false.
  const antiga = !!emitidaEmISO && emitidaEmISO < (cadastro.conferidoEm ?? '')
  const validades: Validade[] = [
    {
      campo: 'cnv',
      rotulo: 'Validade da CNV',
      daPf: declaracao.cnvValidadeISO,
      doCadastro: cadastro.cnvValidade,
    },
    {
      campo: 'reciclagem',
      rotulo: 'Validade da formação/reciclagem',
      daPf: declaracao.reciclagemValidadeISO,
      doCadastro: cadastro.reciclagemValidade,
    },
  ]
  return [...divergencias, ...validades.flatMap(validade => conferirDia(validade, { hoje, antiga }))]
}

export const temImpedimento = (divergencias: readonly DivergenciaDaPf[]): boolean =>
  divergencias.some(({ gravidade }) => gravidade === 'impede')

/**
 * O vencido não se grava como conferido, nem o que veio no mesmo papel, e a escala continuaria a contar com o dia que está no
 * cadastro.
 */
export function oQueFicaNoCadastro(
  { campo, gravidade, valorDaPf }: DivergenciaDaPf,
  { cnvValidade, reciclagemValidade }: CadastroConferido,
  impedida = false,
): string {
  if (gravidade === 'corrigir')
    return impedida
      ? ' Corrija-o na ficha da pessoa: esta conferência não se grava.'
      : ' O cadastro fica com o dia da PF.'
  // From here on valorDaPf is present only for an expired date. With the PF at 2026-03-09 and the
  // record at 2027-01-01, the later day would stay on record, so the text asks for a correction by
  // hand; a record at or before the PF's day gets no sentence.
  const guardado = campo === 'cnv' ? cnvValidade : reciclagemValidade
  return valorDaPf && guardado && guardado > valorDaPf
    ? ` O cadastro ainda diz ${diaBr(guardado)}: corrija-o na ficha da pessoa.`
    : ''
}

/**
 * Gives the record's field for each date; these keys go straight into the update that
 * registrarConferencia makes.
 */
const CAMPO_DO_CADASTRO = { cnv: 'cnvValidade', reciclagem: 'reciclagemValidade' } as const

/** Os dias que o cadastro passa a ter. */
export const correcoesDoCadastro = (divergencias: readonly DivergenciaDaPf[]): Record<string, Dia> =>
  Object.fromEntries(
    divergencias.flatMap(({ campo, gravidade, valorDaPf }) =>
      gravidade === 'corrigir' && valorDaPf && (campo === 'cnv' || campo === 'reciclagem')
        ? [[CAMPO_DO_CADASTRO[campo], valorDaPf]]
        : [],
    ),
  )
