/*
 * Matches a batch of read declarations to the people in the queue by CPF and sums up the outcome.
 * `casarLoteDeDeclaracoes` returns one result per file, in the order received, and `resumoDoLote`
 * counts them for `fraseDoLote` to put into words. Nothing is written to the database here.
 */
import type { Dia } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import {
  type CadastroConferido,
  conferirDeclaracao,
  type DeclaracaoDaPf,
  type DeclaracaoLida,
  type DivergenciaDaPf,
  temImpedimento,
} from './declaracaoDaPf'

export interface LinhaDaFila extends CadastroConferido {
  id: string
  /** Onde a pessoa mora no banco. */
  colecao: 'funcionarios' | 'prestadores'
}

export interface DeclaracaoDoArquivo {
  arquivo: string
  declaracao: DeclaracaoDaPf
}

interface ComDono {
  arquivo: string
  alvo: LinhaDaFila
  declaracao: DeclaracaoLida
}

/** O que se faz com cada arquivo do lote; só o que está pronto é gravado. */
export type ResultadoDoLote =
  | (ComDono & { estado: 'pronto' | 'impedido'; divergencias: DivergenciaDaPf[] })
  | (ComDono & { estado: 'repetido' })
  | { estado: 'sem-dono'; arquivo: string; declaracao: DeclaracaoLida }
  | { estado: 'ilegivel'; arquivo: string; motivo: string }

/** Acha de quem é cada declaração, pelo CPF, e a confere com o cadastro da pessoa. */
export function casarLoteDeDeclaracoes(
  lidas: readonly DeclaracaoDoArquivo[],
  fila: readonly LinhaDaFila[],
  hoje: Dia,
): ResultadoDoLote[] {
  // Keyed by digits only, and the lookup below uses the declaration's CPF as it comes, so that one
  // must already be bare digits. Rows without a CPF are left out, and when two share one, the
  // first in the queue keeps it.
  const porCpf = new Map<string, LinhaDaFila>()
  for (const linha of fila) {
    const cpf = soDigitos(linha.cpf)
    if (cpf && !porCpf.has(cpf)) porCpf.set(cpf, linha)
  }
  const vistos = new Set<LinhaDaFila>()
  return lidas.map(({ arquivo, declaracao }): ResultadoDoLote => {
    if (!declaracao.ok) return { estado: 'ilegivel', arquivo, motivo: declaracao.motivo }
    const alvo = porCpf.get(declaracao.cpf)
    if (!alvo) return { estado: 'sem-dono', arquivo, declaracao }
    if (vistos.has(alvo)) return { estado: 'repetido', arquivo, alvo, declaracao }
    // Marked before the check, so a second declaration of the same person is `repetido` even when
    // the first turns out `impedido`.
    vistos.add(alvo)
    const divergencias = conferirDeclaracao(declaracao, alvo, hoje)
    const estado = temImpedimento(divergencias) ? 'impedido' : 'pronto'
    return { estado, arquivo, alvo, declaracao, divergencias }
  })
}

export interface ResumoDoLote {
  prontos: number
  impedidos: number
  semDono: number
  repetidos: number
  ilegiveis: number
  /** Prontos que vão corrigir uma data. */
  comCorrecao: number
}

export function resumoDoLote(resultados: readonly ResultadoDoLote[]): ResumoDoLote {
  const quantos = (estado: ResultadoDoLote['estado']) => resultados.filter(r => r.estado === estado).length
  return {
    prontos: quantos('pronto'),
    impedidos: quantos('impedido'),
    semDono: quantos('sem-dono'),
    repetidos: quantos('repetido'),
    ilegiveis: quantos('ilegivel'),
    comCorrecao: resultados.filter(
      r => r.estado === 'pronto' && r.divergencias.some(({ gravidade }) => gravidade === 'corrigir'),
    ).length,
  }
}

/**
 * With nothing ready, one fixed sentence replaces the counts. Otherwise the parts whose count is
 * zero become false and are filtered out. Repeated and unreadable files are not mentioned; they
 * appear only in the list.
 */
export function fraseDoLote({ prontos, comCorrecao, impedidos, semDono }: ResumoDoLote): string {
  if (!prontos) return 'Nenhuma declaração pronta para gravar neste lote — veja abaixo o motivo de cada uma.'
  // `comCorrecao` is a part of `prontos`, not an addition to it: two ready with one correction are
  // still two to save.
  const partes = [
    `${prontos} conferência(s) para gravar`,
    comCorrecao > 0 && `${comCorrecao} vão corrigir data no cadastro`,
    impedidos > 0 && `${impedidos} com impedimento (não grava)`,
    semDono > 0 && `${semDono} de gente fora da fila`,
  ]
  return `${partes.filter(Boolean).join(' · ')}.`
}
