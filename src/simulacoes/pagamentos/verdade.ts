import type { Dia, Mes } from '@/data/calendario/dias'
import type { ContaId, EmpresaId } from './mundo'

/* O que custou cada mês, o que levou cada linha do banco, e o que se faz em cada dia. Não pergunta nada ao sistema. */

export interface Custo {
  mes: Mes
  categoriaId: string
  empresaId: EmpresaId
  postoId?: string | null
  centavos: number
}

/** O que a linha paga: contas já lançadas, a folha de um mês, ou o que só o extrato diz. */
type Destino =
  | { acao: 'titulo' | 'volta'; ids: string[] }
  | { acao: 'folha'; mes: Mes; empresaId: EmpresaId; guia?: true }
  | { acao: 'criar'; categoriaId: string; postoId?: string }
  | { acao: 'provisao' }
  | { acao: 'transferencia'; outraContaId: string }
export type Deve = Destino & { oQue: string }

export interface LinhaDoBanco {
  fitid: string
  contaId: ContaId
  data: Dia
  valorCentavos: number
  memo: string
  deve: Deve
}

interface Tarefa {
  hora: string
  fazer: () => Promise<unknown>
}

export function criarVerdade() {
  const custos: Custo[] = []
  const linhas: LinhaDoBanco[] = []
  const deves = new Map<string, Deve>()
  const agenda = new Map<Dia, Tarefa[]>()
  let quantos = 0
  const novoId = (prefixo: string) => `${prefixo}${String(++quantos).padStart(5, '0')}`
  return {
    custos,
    linhas,
    novoId,
    custar: (...novos: Custo[]) => void custos.push(...novos),

    /** Uma linha do extrato; sai o que é negativo. */
    noBanco(contaId: ContaId, data: Dia, valorCentavos: number, memo: string, deve: Deve) {
      const fitid = novoId(contaId)
      linhas.push({ fitid, contaId, data, valorCentavos, memo, deve })
      deves.set(fitid, deve)
    },

    deveDe: ({ fitid }: { fitid: string }): Deve => deves.get(fitid)!,

    quando(dia: Dia, hora: string, fazer: Tarefa['fazer']) {
      agenda.set(dia, [...(agenda.get(dia) ?? []), { hora, fazer }])
    },

    tarefasDe: (dia: Dia) => (agenda.get(dia) ?? []).toSorted((a, b) => a.hora.localeCompare(b.hora)),
  }
}

export type Verdade = ReturnType<typeof criarVerdade>
