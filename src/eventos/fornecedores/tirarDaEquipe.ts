import { agoraEmISO } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'

/** A pessoa fica guardada: o relatório de uma noite que passou ainda diz quem entrou. */
export const tirarDaEquipe = (pessoaId: string): Promise<void> =>
  updateItem('terceiros_pessoas', pessoaId, { ativo: false, atualizadoEm: agoraEmISO() })
