/*
 * Judges whether a record's name looks like a person and finds records that repeat one another.
 * Names are normalised first, then classified by rules tried in a fixed order; the suspicious list
 * adds a check for records with nothing but a name. Repetition is sought by CPF first, and only
 * the records left over are compared by name, so no record ends up in two groups. Each group
 * suggests the fullest record as the one to keep, and nothing here changes the records received.
 */
import { normalizarChave } from '@/data/chaves/catalogo'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { CONTA_BANCARIA } from '../camposDaFicha'
import type { Funcionario } from '../tipos'

export type MotivoDaFaxina = 'numero' | 'totalizador' | 'cabecalho' | 'curto' | 'truncado' | 'sem_dados'

interface TextosDoMotivo {
  selo: string
  /** "lixo" nunca foi uma pessoa; as outras podem ser, com a ficha malfeita. */
  gravidade: 'lixo' | 'duvida' | 'incompleta'
  explicacao: string
  /** Completa a linha recusada no relatório da importação. */
  recusa: string
}

export const MOTIVOS_DA_FAXINA: Readonly<Record<MotivoDaFaxina, TextosDoMotivo>> = {
  numero: {
    selo: 'só número',
    gravidade: 'lixo',
    explicacao: 'O nome é só um número — provavelmente a coluna de matrícula entrou no lugar do nome.',
    recusa: 'o nome é só um número (parece a coluna de matrícula)',
  },
  totalizador: {
    selo: 'linha de total',
    gravidade: 'lixo',
    explicacao: 'Isto é a linha de TOTAL da planilha, não uma pessoa.',
    recusa: 'é a linha de total da planilha',
  },
  cabecalho: {
    selo: 'cabeçalho',
    gravidade: 'lixo',
    explicacao: 'Isto é a linha de CABEÇALHO da planilha, não uma pessoa.',
    recusa: 'é uma linha de cabeçalho',
  },
  curto: {
    selo: 'nome curto',
    gravidade: 'duvida',
    explicacao: 'Nome curto demais para ser uma pessoa.',
    recusa: 'nome curto demais',
  },
  truncado: {
    selo: 'nome cortado',
    gravidade: 'duvida',
    explicacao: 'O nome termina em preposição ("de", "da", "dos") — foi cortado no meio.',
    recusa: 'nome cortado no meio (termina em "de", "da", "dos")',
  },
  sem_dados: {
    selo: 'sem dados',
    gravidade: 'incompleta',
    explicacao: 'Só tem o nome: sem CPF, cargo, setor ou posto. Costuma ser sobra de importação.',
    recusa: 'sem dados suficientes',
  },
}

const LIGACOES = new Set(['de', 'da', 'do', 'das', 'dos', 'e'])
const TOTAIS = new Set(['total', 'subtotal', 'soma', 'totais', 'qtde', 'quantidade'])
const CABECALHOS = new Set([
  'nome',
  'funcionario',
  'colaborador',
  'matricula',
  'cpf',
  'relatorio',
  'empresa',
  'planilha',
  'folha',
])

/** O nome como se compara: sem acento, em minúsculas, com um espaço entre as palavras. */
export const normalizarNome = (texto: unknown): string => normalizarTexto(texto).replace(/\s+/g, ' ').trim()

/**
 * Every word must be a heading or a connective, so "nome do funcionario" matches, while "folha"
 * followed by a surname does not.
 */
const ehCabecalho = (partes: readonly string[]): boolean =>
  partes.length <= 4 && CABECALHOS.has(partes[0]!) && partes.every(p => CABECALHOS.has(p) || LIGACOES.has(p))

/** Por que este nome não parece de uma pessoa; nada, quando parece. */
export function classificarNome(nome: unknown): Exclude<MotivoDaFaxina, 'sem_dados'> | undefined {
  const limpo = normalizarNome(nome)
  if (!limpo) return 'curto'
  // The order of these tests matters: "12.345-6" has no letters and would come out as "curto" if
  // the letter count ran before this one.
  if (/^[\d\s./-]+$/.test(limpo)) return 'numero'
  const partes = limpo.split(' ')
  // The set needs an exact first word, while the pattern also catches "total:" with its colon
  // attached, as in "TOTAL: 45". "Somara Total Lima" passes, since only the start is looked at.
  if (TOTAIS.has(partes[0]!) || /^(total|soma|subtotal)\b/.test(limpo)) return 'totalizador'
  if (ehCabecalho(partes)) return 'cabecalho'
  if (limpo.replace(/[^a-z]/g, '').length < 3) return 'curto'
  return partes.length > 1 && LIGACOES.has(partes.at(-1)!) ? 'truncado' : undefined
}

export interface FichaSuspeita {
  id: string
  nome: string
  motivo: MotivoDaFaxina
  explicacao: string
}

const DADOS_DE_GENTE = ['cpf', 'cargo', 'setor', 'matricula', 'admissao', 'tel'] as const

/** As fichas que parecem sobra de uma importação. */
export const fichasSuspeitas = (funcionarios: readonly Funcionario[]): FichaSuspeita[] =>
  funcionarios
    .flatMap((ficha): FichaSuspeita[] => {
      // A bad name outranks missing data; only a name that passes gets the second check, where one
      // filled field of the six is enough to clear it.
      const motivo = classificarNome(ficha.nome) ?? (DADOS_DE_GENTE.some(campo => ficha[campo]) ? null : 'sem_dados')
      return motivo
        ? [{ id: ficha.id, nome: ficha.nome, motivo, explicacao: MOTIVOS_DA_FAXINA[motivo].explicacao }]
        : []
    })
    .sort((a, b) => compararTexto(a.motivo, b.motivo) || compararTexto(a.nome, b.nome))

const CAMPOS_QUE_CONTAM = [
  'cpf',
  'rg',
  'pis',
  'matricula',
  'cargo',
  'setor',
  'admissao',
  'tel',
  'email',
  'dataNasc',
  'salarioCentavos',
  'fotoUrl',
  'banco',
  'conta',
] as const

/**
 * Counts by truthiness, so an empty text or a zero salary adds nothing.
 */
export const camposPreenchidos = (funcionario: Partial<Funcionario>): number =>
  CAMPOS_QUE_CONTAM.filter(campo => funcionario[campo]).length

/** A mais completa; empatadas, a de nome mais longo. */
export const fichaParaManter = (membros: readonly Funcionario[]): Funcionario =>
  membros.reduce((melhor, ficha) => {
    const letras = normalizarNome(ficha.nome).length - normalizarNome(melhor.nome).length
    // Name length counts only when the field difference is 0; on a full tie the earlier record
    // stays. The reduce has no starting value, so an empty list throws.
    const mais = camposPreenchidos(ficha) - camposPreenchidos(melhor) || letras
    return mais > 0 ? ficha : melhor
  })

export interface FichasRepetidas {
  /** Os 11 números do CPF, ou o nome mais curto do grupo. */
  chave: string
  tipo: 'cpf' | 'nome'
  membros: Funcionario[]
  sugeridoManterId: string
}

const grupo = (tipo: FichasRepetidas['tipo'], chave: string, membros: Funcionario[]): FichasRepetidas => ({
  chave,
  tipo,
  membros,
  sugeridoManterId: fichaParaManter(membros).id,
})

function juntarPor<T>(itens: readonly T[], chavesDe: (item: T) => string[]): Map<string, T[]> {
  const grupos = new Map<string, T[]>()
  for (const item of itens)
    for (const chave of chavesDe(item)) {
      const iguais = grupos.get(chave)
      if (iguais) iguais.push(item)
      else grupos.set(chave, [item])
    }
  return grupos
}

const cpfInteiro = ({ cpf }: Funcionario): string[] => {
  // No key at all for an incomplete CPF: returning the short text would group records that share
  // nothing but a missing number.
  const chave = normalizarChave('documento', cpf)
  return chave.length === 11 ? [chave] : []
}

/** "ana maria lima" começa como "ana maria" e como "ana maria lima"; uma palavra só não diz de quem é. */
const comecosDoNome = (nome: string): string[] => {
  const partes = nome.split(' ')
  return partes.slice(1).map((_, i) => partes.slice(0, i + 2).join(' '))
}

/** As fichas da mesma pessoa: pelo CPF e, entre as outras, pelo nome que continua o de outra. */
export function fichasRepetidas(funcionarios: readonly Funcionario[]): FichasRepetidas[] {
  const porCpf = [...juntarPor(funcionarios, cpfInteiro)].filter(([, membros]) => membros.length > 1)
  const juntas = new Set(porCpf.flatMap(([, membros]) => membros))
  const avulsas = funcionarios
    .filter(ficha => !juntas.has(ficha) && classificarNome(ficha.nome) !== 'numero')
    .map(ficha => ({ ficha, nome: normalizarNome(ficha.nome) }))
    .sort((a, b) => a.nome.length - b.nome.length)
  // Each record is filed under its own full name too, so looking up a name brings the record
  // itself and the ones that continue it.
  const porComeco = juntarPor(avulsas, ({ nome }) => comecosDoNome(nome))

  // Shortest names go first and claim their continuations in the shared set. With "ana maria",
  // "ana maria lima" and "ana maria lima souza", the first takes all three and the other two are
  // skipped on their turn.
  const porNome = avulsas.flatMap(({ ficha, nome }) => {
    if (juntas.has(ficha)) return []
    const membros = (porComeco.get(nome) ?? []).map(a => a.ficha).filter(f => !juntas.has(f))
    // One member means the name found only itself, and a one-word name finds none.
    if (membros.length < 2) return []
    for (const membro of membros) juntas.add(membro)
    return [grupo('nome', nome, membros)]
  })
  return [...porCpf.map(([cpf, membros]) => grupo('cpf', cpf, membros)), ...porNome]
}

/** Os dados sem a conta bancária, e quais campos dela saíram. */
export const tirarCamposDoBanco = <T extends object>(dados: T): { dados: Partial<T>; tirados: string[] } => ({
  dados: Object.fromEntries(Object.entries(dados).filter(([campo]) => !CONTA_BANCARIA.includes(campo))) as Partial<T>,
  tirados: Object.keys(dados).filter(campo => CONTA_BANCARIA.includes(campo)),
})
