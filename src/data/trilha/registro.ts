import { ROTULOS_DAS_SITUACOES } from '../calendario/situacaoDoDia'
import { alvoDoRegistro } from './alvo'
import { type AutorDaTrilha, autorDaTrilha, dandoSuporte } from './autor'
import { ehAuditada, nomeDoTipo, setorDaColecao } from './colecoes'
import { diferencasDeCampos } from './diferencas'
import type { AcaoDaTrilha, Mudanca, RegistroDeAuditoria } from './mudanca'

export interface OpcoesDoRegistro {
  quando?: string
  modoSuporte?: boolean
}

const ROTULOS_DO_AJUSTE: Readonly<Record<string, string>> = ROTULOS_DAS_SITUACOES

const statusDoAjuste = (dados: object | null): string => {
  const status = (dados as { status?: unknown } | null)?.status
  return status ? (ROTULOS_DO_AJUSTE[String(status)] ?? String(status)) : '—'
}

const FRASES_DO_AJUSTE: Record<AcaoDaTrilha, (alvo: string, antes: string, depois: string) => string> = {
  criacao: (alvo, _, novo) => `Marcou o dia ${alvo} como ${novo}`,
  alteracao: (alvo, antigo, novo) => `Alterou o dia ${alvo} de ${antigo} para ${novo}`,
  exclusao: alvo => `Removeu o lançamento manual do dia ${alvo} (voltou ao automático)`,
}

export function resumoDaAuditoria(
  acao: AcaoDaTrilha,
  colecao: string,
  alvo: string,
  antes: object | null,
  depois: object | null,
  mudancas: readonly Mudanca[],
): string {
  if (colecao === 'frequencia_ajustes')
    return FRASES_DO_AJUSTE[acao](alvo, statusDoAjuste(antes), statusDoAjuste(depois))
  const oQue = `${nomeDoTipo(colecao)} "${alvo}"`
  if (acao === 'criacao') return `Criou ${oQue}`
  if (acao === 'exclusao') return `Excluiu ${oQue}`
  if (!mudancas.length) return `Salvou ${oQue} (sem mudanças)`
  const primeiras = mudancas.slice(0, 3).map(m => m.campo)
  const outras = mudancas.length - primeiras.length
  return `Alterou ${oQue}: ${primeiras.join(', ')}${outras ? ` +${outras}` : ''}`
}

type Fixos = Pick<RegistroDeAuditoria, 'acao' | 'colecao' | 'docId'>

const comAutor = (
  { acao, colecao, docId }: Fixos,
  autor: AutorDaTrilha,
  { quando, modoSuporte = dandoSuporte() }: OpcoesDoRegistro,
): Omit<RegistroDeAuditoria, 'alvo' | 'resumo' | 'mudancas' | 'funcionarioId'> => ({
  quando: quando ?? new Date().toISOString(),
  quemUid: autor.uid,
  quemNome: autor.nome || 'Usuário',
  quemEmail: autor.email || '',
  acao,
  colecao,
  setor: setorDaColecao(colecao),
  docId,
  ...(modoSuporte && { modoSuporte: true }),
})

const donoDoRegistro = (colecao: string, dados: object | null, docId: string): string | null => {
  const funcionarioId = (dados as { funcionarioId?: unknown } | null)?.funcionarioId
  if (typeof funcionarioId === 'string' && funcionarioId) return funcionarioId
  return colecao === 'funcionarios' ? docId : null
}

/** A entrada da trilha para uma gravação; nulo quando ela não deixa entrada (nada mudou, ou não se audita). */
export function montarRegistroDeAuditoria(
  acao: AcaoDaTrilha,
  colecao: string,
  docId: string,
  antes: object | null,
  depois: object | null,
  autor: AutorDaTrilha | null = autorDaTrilha(),
  opcoes: OpcoesDoRegistro = {},
): RegistroDeAuditoria | null {
  if (!autor?.uid || !ehAuditada(colecao, autor.role, acao)) return null
  const mudancas = acao === 'exclusao' ? [] : diferencasDeCampos(antes, depois)
  if (acao === 'alteracao' && !mudancas.length) return null
  const mostrado = depois ?? antes
  const alvo = alvoDoRegistro(colecao, mostrado, docId)
  return {
    ...comAutor({ acao, colecao, docId }, autor, opcoes),
    alvo,
    resumo: resumoDaAuditoria(acao, colecao, alvo, antes, depois, mudancas),
    mudancas,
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
