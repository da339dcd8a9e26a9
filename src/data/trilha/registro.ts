/*
 * Builds the audit entry for a write, or gives null when the write should leave none. The
 * automatic path takes a before/after pair, refuses what is not audited, works out the changed
 * fields, then derives target, owner and company from one merged view of the record. The manual
 * path takes a summary already written and carries no changes. Both get author, time and sector
 * from the same helper, and the finished entry goes back to the caller.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { nomeDoTipo, setorDaColecao } from '@/sessao/permissoes/colecoes'
import { ROTULOS_DAS_SITUACOES } from '../calendario/situacaoDoDia'
import { alvoDoRegistro } from './alvo'
import { type AutorDaTrilha, autorDaTrilha, dandoSuporte } from './autor'
import { diferencasDeCampos } from './diferencas'
import { type AcaoDaTrilha, MAIOR_ENTRADA, type Mudanca, type RegistroDeAuditoria } from './mudanca'
import { ehAuditada, guardaOQueDizia } from './oQueSeConta'

export interface OpcoesDoRegistro {
  quando?: string
  modoSuporte?: boolean
}

/** O que se fez a um registro; `depois` traz só os campos de que se fala. */
export interface Feita {
  acao: AcaoDaTrilha
  colecao: string
  docId: string
  antes: object | null
  depois: object | null
}

const ROTULOS_DO_AJUSTE: Readonly<Record<string, string>> = ROTULOS_DAS_SITUACOES

/**
 * A null record or an empty status reads as '—'; a status with no label is shown as it is stored.
 */
const statusDoAjuste = (dados: object | null): string => {
  const status = (dados as { status?: unknown } | null)?.status
  return status ? (ROTULOS_DO_AJUSTE[String(status)] ?? String(status)) : '—'
}

const FRASES_DO_AJUSTE: Record<AcaoDaTrilha, (alvo: string, antes: string, depois: string) => string> = {
  criacao: (alvo, _, novo) => `Marcou o dia ${alvo} como ${novo}`,
  alteracao: (alvo, antigo, novo) => `Alterou o dia ${alvo} de ${antigo} para ${novo}`,
  exclusao: alvo => `Removeu o lançamento manual do dia ${alvo} (voltou ao automático)`,
}

function resumoDaAuditoria(
  { acao, colecao, antes, depois }: Feita,
  alvo: string,
  mudancas: readonly Mudanca[],
): string {
  // Day adjustments have sentences of their own, so this branch has to come before the generic
  // ones, which would name the collection instead.
  if (colecao === 'frequencia_ajustes')
    return FRASES_DO_AJUSTE[acao](alvo, statusDoAjuste(antes), statusDoAjuste(depois))
  const oQue = `${nomeDoTipo(colecao)} "${alvo}"`
  if (acao === 'criacao') return `Criou ${oQue}`
  if (acao === 'exclusao') return `Excluiu ${oQue}`
  if (!mudancas.length) return `Salvou ${oQue} (sem mudanças)`
  // Names at most three fields: five changes give the first three and " +2", while three or fewer
  // leave `outras` at 0 and add nothing.
  const primeiras = mudancas.slice(0, 3).map(m => m.campo)
  const outras = mudancas.length - primeiras.length
  return `Alterou ${oQue}: ${primeiras.join(', ')}${outras ? ` +${outras}` : ''}`
}

type Fixos = Pick<RegistroDeAuditoria, 'acao' | 'colecao' | 'docId'>

/**
 * `dandoSuporte()` is asked only when the option is undefined, so an explicit false holds. The
 * `modoSuporte` key exists only when true; otherwise it is absent, not false.
 */
const comAutor = (
  { acao, colecao, docId }: Fixos,
  autor: AutorDaTrilha,
  { quando, modoSuporte = dandoSuporte() }: OpcoesDoRegistro,
): Omit<RegistroDeAuditoria, 'alvo' | 'resumo' | 'mudancas' | 'funcionarioId'> => ({
  quando: quando ?? agoraEmISO(),
  quemUid: autor.uid,
  quemNome: autor.nome || 'Usuário',
  quemEmail: autor.email || '',
  acao,
  colecao,
  setor: setorDaColecao(colecao),
  docId,
  ...(modoSuporte && { modoSuporte: true }),
})

/**
 * A non-empty `funcionarioId` in the data wins. Without one, an employee record belongs to itself
 * through its document id, and other collections have no owner.
 */
const donoDoRegistro = (colecao: string, dados: object | null, docId: string): string | null => {
  const funcionarioId = (dados as { funcionarioId?: unknown } | null)?.funcionarioId
  if (typeof funcionarioId === 'string' && funcionarioId) return funcionarioId
  return colecao === 'funcionarios' ? docId : null
}

/**
 * Writes the company only when no owner can lead to it. An employee's deletion is the exception:
 * it has an owner, but that record is going away, so the company is kept here.
 */
function empresaDoRegistro({ acao, colecao, docId }: Fixos, dados: object | null): { empresaId?: string } {
  const empresaId = colecao === 'empresas' ? docId : (dados as { empresaId?: unknown } | null)?.empresaId
  const aFichaDiz = donoDoRegistro(colecao, dados, docId) && !(colecao === 'funcionarios' && acao === 'exclusao')
  return !aFichaDiz && typeof empresaId === 'string' && empresaId ? { empresaId } : {}
}

/**
 * Only the changes are measured against this limit; the 4,000 held back are for the rest of the
 * entry, including the closing row added below.
 */
const ESPACO_DAS_MUDANCAS = MAIOR_ENTRADA - 4_000

/**
 * Keeps a prefix of the list. `tamanho` also grows with what is left out, so after the first
 * change that overflows, later small ones are left out too. Ten changes of which seven fit give
 * eight rows, the last one saying "3". The +1 counts the comma between items.
 */
function asQueCabem(mudancas: Mudanca[]): Mudanca[] {
  let tamanho = 0
  const cabem = mudancas.filter(mudanca => {
    tamanho += JSON.stringify(mudanca).length + 1
    return tamanho <= ESPACO_DAS_MUDANCAS
  })
  const fora = mudancas.length - cabem.length
  return fora ? [...cabem, { campo: 'Outras mudanças', antes: '—', depois: String(fora) }] : cabem
}

/** O código que pareia um tablet é uma senha, e a trilha não se apaga. */
const semCodigoDePareamento = (colecao: string, dados: object | null): object | null =>
  colecao === 'dispositivos' && dados ? { ...dados, codigo: undefined } : dados

/** A entrada da trilha para uma gravação; nulo quando ela não deixa entrada (nada mudou, ou não se audita). */
export function montarRegistroDeAuditoria(
  feita: Feita,
  autor: AutorDaTrilha | null = autorDaTrilha(),
  opcoes: OpcoesDoRegistro = {},
): RegistroDeAuditoria | null {
  const { acao, colecao, docId, antes, depois } = feita
  if (!autor?.uid || !ehAuditada(colecao, autor.role, acao)) return null
  const semCampos = acao === 'exclusao' && !guardaOQueDizia(colecao)
  const mudancas = semCampos ? [] : diferencasDeCampos(antes, semCodigoDePareamento(colecao, depois))
  if (acao === 'alteracao' && !mudancas.length) return null
  // Uma alteração traz só os campos que mudam, ou saem: o nome e o dono estão no registro como ele era.
  const queFicam = Object.entries(depois ?? {}).filter(([, valor]) => valor !== null)
  // Null values in `depois` are removed fields, so the old value stays visible: { nome: 'Ana' }
  // followed by { nome: null } still shows 'Ana' to the target and owner lookups. With both sides
  // null the result is null.
  const mostrado = (antes || depois) && { ...antes, ...Object.fromEntries(queFicam) }
  const alvo = alvoDoRegistro(colecao, mostrado, docId)
  return {
    ...comAutor(feita, autor, opcoes),
    alvo,
    resumo: resumoDaAuditoria(feita, alvo, mudancas),
    mudancas: asQueCabem(mudancas),
    ...empresaDoRegistro(feita, mostrado),
    funcionarioId: donoDoRegistro(colecao, mostrado, docId),
  }
}

export interface AcaoManual {
  colecao: string
  docId: string
  alvo?: string
  resumo: string
}

/** A entrada de um ato que não muda um registro só, contada por quem o fez. */
export function registroManualDeAuditoria(
  acaoManual: AcaoManual | null | undefined,
  autor: AutorDaTrilha | null = autorDaTrilha(),
  opcoes: OpcoesDoRegistro = {},
): RegistroDeAuditoria | null {
  if (!acaoManual || !autor?.uid) return null
  const { colecao, docId, alvo, resumo } = acaoManual
  // A summary made only of spaces is refused, and so is an empty document id, which also serves as
  // the target when `alvo` is missing.
  const temTexto = typeof resumo === 'string' && resumo.trim() && typeof docId === 'string' && docId
  if (!temTexto || !ehAuditada(colecao, autor.role, 'alteracao')) return null
  return {
    ...comAutor({ acao: 'alteracao', colecao, docId }, autor, opcoes),
    alvo: (alvo || docId).slice(0, 80),
    resumo: resumo.slice(0, 300),
    mudancas: [],
    funcionarioId: null,
  }
}
