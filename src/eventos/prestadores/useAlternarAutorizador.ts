/*
 * Switches on or off a provider's power to authorise substitutions at the door. Switching on asks
 * for confirmation first, while switching off goes straight to the write. The flag and the note of
 * who granted it and when go in the same update, so they change together.
 */
import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { primeiroNome } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'

/**
 * A name made only of spaces leaves out the Prestador row. Without a grantor's name the row says
 * Administração, the same fallback that is saved with the power.
 */
export const perguntarPoderDeLiberar = (nome: string, quem: string): Promise<boolean> =>
  pedirConfirmacao({
    titulo: `Dar a ${primeiroNome(nome) || 'esta pessoa'} o poder de liberar substituições na porta?`,
    tom: 'atencao',
    mensagem:
      'Quem tem isso ligado autoriza, com o próprio rosto, a entrada de alguém fora da escala. Ninguém autoriza a própria entrada.',
    detalhes: [
      ...(nome.trim() ? [{ rotulo: 'Prestador', valor: nome }] : []),
      { rotulo: 'Concedido por', valor: quem || 'Administração' },
    ],
    aviso: 'Cada entrada fora da escala que esta pessoa autorizar gera uma diária a pagar.',
    confirmar: 'Dar o poder de liberar',
    cancelar: 'Voltar',
  })

export function useAlternarAutorizador() {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao({ frase: () => 'Erro ao salvar a permissão.' })
  const alternarAutorizador = ({ id, nome }: Prestador, liga: boolean) =>
    gravar(async () => {
      // Declining returns here, before updateItem, so the record stays as it was.
      if (liga && !(await perguntarPoderDeLiberar(nome, ator?.nome ?? ''))) return null
      // Switching off sets the grantor and the date to null: this record does not keep who had
      // granted it before.
      await updateItem('prestadores', id, {
        podeAutorizarSubstituicao: liga,
        autorizadorConcedidoPor: liga ? ator?.nome || 'Administração' : null,
        autorizadorConcedidoEm: liga ? agoraEmISO() : null,
      })
      return liga
        ? `${primeiroNome(nome)} agora pode autorizar trocas na porta.`
        : `${primeiroNome(nome)} não autoriza mais trocas.`
    })
  return { alternarAutorizador, alternando: gravando }
}
