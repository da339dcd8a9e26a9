import { limitar, onde } from '@nuvem/cliente/banco'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'

/** A que já se fez só sai da lista: sem ela, as noites que passaram contavam-se como as de uma ronda qualquer. */
export async function excluirRonda(id: string): Promise<void> {
  const feitas = await lerUmaVez('rondas_sem_trilha', onde('rondaId', '==', id), limitar(1))
  if (feitas.length) await updateItem('rondas', id, { status: 'Inativo', excluida: true })
  else await deleteItem('rondas', id)
}
