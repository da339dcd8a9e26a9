/*
 * Builds the list of active guards to check, from employees and service providers, worst papers
 * first. filaDosVigilantes asks the vigia functions whether each person is active and a guard,
 * naFila turns both kinds into the same row, and the finished list is sorted. ORDEM_DAS_SITUACOES
 * serves twice: to choose the worse of a person's two statuses and to order the people.
 */
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { Prestador } from '../prestador'
import type { Funcionario } from '../tipos'
import { ehVigilante, type SituacaoDaValidade, situacaoDaValidade } from '../validades'
import type { LinhaDaFila } from './casarLoteDeDeclaracoes'
import { diasDeAvisoCnv, vigiaDoColaborador, vigiaDoPrestador } from './vigiaCnv'

export interface VigilanteNaFila extends LinhaDaFila {
  funcao: string
  /** O CPF com e sem os pontos: a busca aceita os dois. */
  documento: string
  empresaId?: string | undefined
  cnv: SituacaoDaValidade
  reciclagem: SituacaoDaValidade
  /** A pior das duas: é por ela que a pessoa entra na fila. */
  situacao: SituacaoDaValidade
  conferidoEm?: Dia | undefined
  conferidoPor?: string | undefined
  declaracaoUrl?: string | undefined
}

/**
 * Every status must be here. One left out is passed over when the worse is chosen, and if both
 * are, indexOf gives -1 and the person sorts ahead of the expired.
 */
export const ORDEM_DAS_SITUACOES: readonly SituacaoDaValidade[] = ['vencido', 'sem-data', 'vencendo', 'ok']

type Conferencia = Pick<
  Funcionario,
  | 'id'
  | 'nome'
  | 'cpf'
  | 'cnvValidade'
  | 'reciclagemValidade'
  | 'cnvConferidoEm'
  | 'cnvConferidoPor'
  | 'cnvDeclaracaoUrl'
>

function naFila(
  colecao: LinhaDaFila['colecao'],
  funcao: string,
  pessoa: Conferencia,
  hoje: Dia,
): Omit<VigilanteNaFila, 'empresaId'> {
  const { id, nome, cpf, cnvValidade, reciclagemValidade } = pessoa
  // Both papers use the same warning period, so their statuses compare fairly. With cnv 'ok' and
  // reciclagem 'sem-data', the search below stops at 'sem-data'.
  const cnv = situacaoDaValidade(cnvValidade, hoje, diasDeAvisoCnv)
  const reciclagem = situacaoDaValidade(reciclagemValidade, hoje, diasDeAvisoCnv)
  return {
    id,
    colecao,
    nome: nome || 'sem nome',
    cpf,
    documento: cpf ? `${cpf} ${cpf.replace(/\D/g, '')}` : '',
    cnvValidade,
    reciclagemValidade,
    funcao,
    cnv,
    reciclagem,
    situacao: ORDEM_DAS_SITUACOES.find(s => s === cnv || s === reciclagem)!,
    conferidoEm: pessoa.cnvConferidoEm,
    conferidoPor: pessoa.cnvConferidoPor,
    declaracaoUrl: pessoa.cnvDeclaracaoUrl,
  }
}

/** Os vigilantes em atividade, os irregulares primeiro; entre iguais, quem foi conferido há mais tempo. */
export function filaDosVigilantes(
  funcionarios: readonly Funcionario[],
  prestadores: readonly Prestador[],
  hoje: Dia,
): VigilanteNaFila[] {
  const fila: VigilanteNaFila[] = []
  for (const ficha of funcionarios) {
    // Activity and role are judged on the vigia's version, but the row is built from the ficha
    // itself, which has the fields of the last check.
    const vigiada = vigiaDoColaborador(ficha, hoje)
    if (vigiada.ativo && ehVigilante(vigiada))
      fila.push({ ...naFila('funcionarios', ficha.cargo ?? '', ficha, hoje), empresaId: ficha.empresaId })
  }
  for (const prestador of prestadores) {
    const vigiada = vigiaDoPrestador(prestador)
    if (vigiada.ativo && ehVigilante(vigiada))
      fila.push(naFila('prestadores', (prestador.funcoes ?? []).join(', '), prestador, hoje))
  }
  // Sorting in place touches only the array made here. The name decides when status and last check
  // are equal.
  return fila.sort(
    (a, b) =>
      ORDEM_DAS_SITUACOES.indexOf(a.situacao) - ORDEM_DAS_SITUACOES.indexOf(b.situacao) ||
      compararTexto(a.conferidoEm, b.conferidoEm) ||
      compararTexto(a.nome, b.nome),
  )
}
