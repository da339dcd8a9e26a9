import { useCallback } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { registrarAtividadeDoExtrato } from './atividades'

/** Quem registra não espera: o registro nunca segura nem desfaz a ação. */
export function useRegistroDeAtividade() {
  const notificar = useToast()
  return useCallback(
    (...atividade: Parameters<typeof registrarAtividadeDoExtrato>) =>
      void registrarAtividadeDoExtrato(...atividade).then(aviso => aviso && notificar(`Atenção: ${aviso}.`, 'error')),
    [notificar],
  )
}
