/*
 * Turns the state of a route's execution into a coloured badge, with the situation worked out by
 * situacaoDaExecucaoVisita choosing both tone and label.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import {
  type ExecucaoVisita,
  ROTULO_DA_SITUACAO_DA_VISITA,
  type SituacaoDaExecucaoVisita,
  situacaoDaExecucaoVisita,
} from './visitaEstado'

/**
 * The Record makes the compiler demand a tone for each situation, so a new one cannot be forgotten
 * here.
 */
const TONS: Record<SituacaoDaExecucaoVisita, Tom> = {
  em_andamento: 'aCaminho',
  recusada: 'atencao',
  aguardando_aprovacao: 'info',
  concluida: 'ok',
  encerrada_justificada: 'neutro',
  concluida_sem_completar: 'atencao',
}

/** Sem execução, a rota ainda não começou. */
export function SeloDaRota({ execucao }: { execucao: ExecucaoVisita | null }) {
  if (!execucao) return <Selo>Aguardando início</Selo>
  const situacao = situacaoDaExecucaoVisita(execucao)
  return (
    <Selo tom={TONS[situacao]}>
      {situacao === 'concluida' && '✓ '}
      {ROTULO_DA_SITUACAO_DA_VISITA[situacao]}
    </Selo>
  )
}
