/*
 * Turns a spreadsheet, given as rows of text cells, into rows holding either a normalized
 * professional or the reasons for refusing it. The reader finds the header, maps its titles to
 * columns and passes the rows below through the same normalizer as typed data. A problem with the
 * whole sheet goes in `erro`, while a bad row carries its own phrases and does not stop the
 * others. The result is then split against the stored ids; nothing is written here.
 */
import { normalizarTexto, paraComparar } from '@/data/texto/basico'
import { normalizarProfissional, type ProfissionalDeSaude } from './cadastroDeSaude'

/**
 * Titles are matched by equality after paraComparar, so entries must be written in its form:
 * 'Médico' in a sheet matches 'medico' here.
 */
const CABECALHOS = {
  nome: ['nome', 'profissional', 'medico', 'atendente', 'nome do medico', 'nome do profissional'],
  conselho: ['conselho', 'orgao', 'orgao de classe', 'tipo orgao', 'tipo do orgao', 'ide oc', 'tipo'],
  numero: [
    'numero',
    'crm',
    'cro',
    'registro',
    'numero orgao',
    'numero do orgao',
    'nr oc',
    'n orgao',
    'numero do registro',
    'num',
  ],
  uf: ['uf', 'estado', 'uf orgao', 'uf do orgao', 'uf oc'],
  especialidade: ['especialidade', 'especialidades'],
  rqe: ['rqe'],
  cpf: ['cpf'],
  telefone: ['telefone', 'fone', 'celular'],
  email: ['email', 'e mail'],
}
type Campo = keyof typeof CABECALHOS
/**
 * Zero-based positions; a field whose column was not found has no key.
 */
type Colunas = Partial<Record<Campo, number>>

const LINHAS_ATE_O_CABECALHO = 15

/** Os números são os códigos do eSocial. A ordem conta: "medicina" aparece no nome de outros conselhos. */
const CONSELHOS_ESCRITOS: readonly [RegExp, string][] = [
  [/^1\b/, 'CRM'],
  [/^2\b/, 'CRO'],
  [/^3\b/, 'RMS'],
  [/\bCRFA\b|FONOAUD/, 'CRFa'],
  [/\bCREFITO\b|FISIOTER/, 'CREFITO'],
  [/\bCOREN\b|ENFERMAG/, 'COREN'],
  [/\bCRN\b|NUTRICI/, 'CRN'],
  [/\bCRP\b|PSICOLOG/, 'CRP'],
  [/\bCRO\b|ODONTO|DENTIST/, 'CRO'],
  [/\bCRM\b|MEDICINA|MEDICO/, 'CRM'],
  [/\bRMS\b|MINISTERIO/, 'RMS'],
  [/^OUTRO/, 'OUTRO'],
]

/**
 * The first matching pattern wins, so 'Conselho de Enfermagem' gives COREN and '3' gives RMS. Null
 * means unrecognized, which is different from the council 'OUTRO'.
 */
export function reconhecerConselho(texto: unknown): string | null {
  const escrito = normalizarTexto(texto).toUpperCase().trim()
  return CONSELHOS_ESCRITOS.find(([forma]) => forma.test(escrito))?.[1] ?? null
}

export interface LinhaDeProfissional {
  /**
   * Row number as seen in the sheet, starting at 1 and counting titles and blank rows.
   */
  linha: number
  profissional: ProfissionalDeSaude | null
  erros: string[]
}

export interface PlanilhaDeProfissionais {
  linhas: LinhaDeProfissional[]
  colunas: Colunas
  /** O que impede a importação inteira. */
  erro: string | null
}

const titulosDe = (celulas: readonly string[]) => celulas.map(paraComparar)

/**
 * When several titles fit a field, the leftmost column is used. Position 0 is valid, hence the
 * test against -1 rather than for truthiness.
 */
const colunasDe = (titulos: readonly string[]): Colunas =>
  Object.fromEntries(
    Object.entries(CABECALHOS)
      .map(([campo, aceitos]) => [campo, titulos.findIndex(titulo => aceitos.includes(titulo))] as const)
      .filter(([, coluna]) => coluna >= 0),
  )

/**
 * The council in the cell comes before the one in the number column's title; the error appears
 * only when neither gives one. Null means a blank row, not a refused one.
 */
function lerLinha(celulas: readonly string[], colunas: Colunas, conselhoDaColuna: string | null) {
  // A row may be shorter than the header; its missing cells are read as ''.
  const lida: Partial<Record<Campo, string>> = Object.fromEntries(
    Object.entries(colunas).map(([campo, coluna]) => [campo, celulas[coluna]?.trim() ?? '']),
  )
  if (!lida.nome && !lida.numero) return null
  const conselho = reconhecerConselho(lida.conselho) ?? conselhoDaColuna
  if (conselho) return normalizarProfissional({ ...lida, conselho, origem: 'importacao' })
  const erro = lida.conselho
    ? `Não reconheci o conselho "${lida.conselho}" (use CRM, CRO, RMS, CRP… ou 1, 2, 3).`
    : 'A coluna do conselho está vazia — diga se é CRM, CRO, RMS…'
  return { profissional: null, erros: [erro] }
}

export function lerPlanilhaDeProfissionais(planilha: readonly (readonly string[])[]): PlanilhaDeProfissionais {
  const primeiras = planilha.slice(0, LINHAS_ATE_O_CABECALHO).map(titulosDe)
  // The first row with a name column is the header, so report titles above it are passed over.
  const cabecalho = primeiras.findIndex(titulos => colunasDe(titulos).nome !== undefined)
  // With no header the index is -1 and this falls back to no titles, which lets `parar` return
  // empty columns.
  const titulos = primeiras[cabecalho] ?? []
  const colunas = colunasDe(titulos)
  const parar = (erro: string) => ({ linhas: [], colunas, erro })
  if (cabecalho < 0)
    return parar('Não achei a coluna "Nome" na planilha (ela precisa de um cabeçalho com Nome, Conselho, Número e UF).')
  if (colunas.numero === undefined)
    return parar('Não achei a coluna do número do registro (Número, CRM, CRO ou Registro).')
  // A number column titled 'CRM' supplies the council for rows that don't state one; a title such
  // as 'Número' gives null.
  const conselhoDaColuna = reconhecerConselho(titulos[colunas.numero])
  // The index comes from the full sheet, so dropping blank rows does not shift the row numbers
  // shown with errors.
  const linhas = planilha.flatMap((celulas, i) => {
    const lida = i > cabecalho && lerLinha(celulas, colunas, conselhoDaColuna)
    return lida ? { linha: i + 1, ...lida } : []
  })
  return linhas.length
    ? { linhas, colunas, erro: null }
    : parar('A planilha não tem nenhuma linha de profissional depois do cabeçalho.')
}

/**
 * Rows in error are set apart first. Among the rest, the first row with a given id stands and
 * later ones are only counted: 4 rows with 1 error and 2 distinct ids leave 1 repeated.
 */
export function separarImportacaoDeProfissionais(
  linhas: readonly LinhaDeProfissional[],
  cadastrados: readonly { id: string }[],
) {
  const existentes = new Set(cadastrados.map(({ id }) => id))
  const comErro = linhas.filter(({ profissional }) => !profissional)
  const porId = new Map<string, ProfissionalDeSaude>()
  for (const { profissional } of linhas)
    if (profissional && !porId.has(profissional.id)) porId.set(profissional.id, profissional)
  const unicos = [...porId.values()]
  return {
    novos: unicos.filter(({ id }) => !existentes.has(id)),
    jaExistem: unicos.filter(({ id }) => existentes.has(id)),
    repetidosNaPlanilha: linhas.length - comErro.length - unicos.length,
    comErro,
  }
}
