/*
 * Assigns a conversation to an attendant or releases it, asking first when someone else holds it.
 * Reading, asking and writing form one attempt, repeated when the record changed in between, so
 * the question may come up more than once.
 */
import { updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { trocar } from '@/data/gravacao/mudancasDaEdicao'
import { refazerSeMudou } from '@/data/gravacao/refazerSeMudou'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'
import type { Atendente } from '../../tipos'

const tirarDe = ({ nome, telefoneLegivel }: ItemDaCaixa, dono: Atendente): Promise<boolean> =>
  pedirConfirmacao({
    titulo: 'Assumir a conversa de outro atendente?',
    tom: 'atencao',
    mensagem: `Esta conversa está com ${dono.nome}. Ao assumir, ela passa para você.`,
    detalhes: [
      { rotulo: 'Conversa', valor: nome || telefoneLegivel },
      { rotulo: 'Está com', valor: dono.nome },
    ],
    confirmar: 'Assumir mesmo assim',
    cancelar: 'Deixar com quem está',
  })

/** Falso quando a pessoa desistiu. De dois que a assumam ao mesmo tempo, o segundo é avisado de quem a tem. */
export const assumirConversa = (conversa: ItemDaCaixa, eu: Atendente, assumir: boolean): Promise<boolean> =>
  refazerSeMudou(async () => {
    const { conversaId } = conversa
    // Read inside the attempt so that a repeat sees the new owner; the item from the screen serves
    // when nothing is read.
    const guardada = await lerVersaoAnterior('wa_conversas', conversaId)
    const dono = (guardada ?? conversa).atribuidoA as Atendente | null | undefined
    const deOutro = !!dono?.uid && dono.uid !== eu.uid
    // Já não é de quem a libera.
    if (!assumir && deOutro) return true
    if (deOutro && !(await tirarDe(conversa, dono))) return false
    // The owner just read goes along with the new value, tying the change to what the person
    // confirmed.
    await updateItem('wa_conversas', conversaId, { atribuidoA: trocar(dono, assumir ? eu : null) })
    return true
  })
