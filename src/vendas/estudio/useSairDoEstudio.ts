/*
 * Decides whether the studio may close, asking first when the deck has unsaved changes. The same
 * question is given to the shared leave guard, and the returned function serves the studio's own
 * exit.
 */
import { temServidor } from '@/data/offline/useTemServidor'
import { largarEspera } from '@/data/ui/janelas/edicoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { SAIR_SEM_ESPERAR } from '@/data/ui/janelas/saidaDaJanela'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import type { Estudio } from './useEstudio'

interface Props {
  estudio: Estudio
  /** O nome da apresentação. */
  nome: string
  gravando: boolean
  aoFechar: () => void
}

/** Sair pergunta pelo que ainda não se salvou, também no voltar do navegador e num link. */
export function useSairDoEstudio({ estudio, nome, gravando, aoFechar }: Props) {
  const perguntarAntesDeSair = () =>
    pedirConfirmacao({
      titulo: 'Sair do estúdio sem salvar?',
      tom: 'perigo',
      mensagem: 'A apresentação tem alterações que ainda não foram salvas.',
      detalhes: nome ? [{ rotulo: 'Apresentação', valor: nome }] : undefined,
      aviso: 'Ao sair agora, as alterações não salvas se perdem.',
      confirmar: 'Sair sem salvar',
      cancelar: 'Continuar editando',
    })
  usePerguntaAoSair({ alterada: estudio.porSalvar, salvando: gravando, perguntar: perguntarAntesDeSair })

  return async function sair() {
    // During a save with the server reachable, the exit does nothing. Without it, the user may
    // confirm leaving, and the wait is dropped before closing.
    if (gravando) {
      // A espera pela internet não prende ninguém aqui.
      if (temServidor() || !(await pedirConfirmacao(SAIR_SEM_ESPERAR))) return
      largarEspera()
      aoFechar()
      return
    }
    estudio.terminarEdicao()
    // Compared by identity after the open text is stored. The rendered porSalvar could still be
    // false for words typed a moment ago.
    const mudou = estudio.deckDeAgora() !== estudio.salvo
    if (!mudou || (await perguntarAntesDeSair())) aoFechar()
  }
}
