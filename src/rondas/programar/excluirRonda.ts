import { limitar, onde } from '@nuvem/cliente/banco'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { seVierATempo } from '@/data/gravacao/leituraAnterior'
import { lerUmaVez } from '@/data/leituras/umaVez'

const ESPERA_MS = 3_000

/** A que já se fez só sai da lista: sem ela, as noites que passaram contavam-se como as de uma ronda qualquer. */
export async function excluirRonda(id: string): Promise<void> {
  const jaSeFez = await seVierATempo(
    async () => (await lerUmaVez('rondas_sem_trilha', onde('rondaId', '==', id), limitar(1))).length > 0,
    // Sem sinal não se sabe, e guardá-la não faz mal.
    async () => true,
    ESPERA_MS,
  )
  if (jaSeFez) await updateItem('rondas', id, { status: 'Inativo', excluida: true })
  else await deleteItem('rondas', id)
}
