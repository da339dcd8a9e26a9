import { updateItem } from '@/data/gravacao/itens'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { ItemDaCaixa } from '../../conversas/conversaNaCaixa'
import type { Atendente } from '../../tipos'

/** Falso quando a pessoa desistiu. */
export async function assumirConversa(
  { conversaId, nome, telefoneLegivel, atribuidoA }: ItemDaCaixa,
  eu: Atendente,
  assumir: boolean,
): Promise<boolean> {
  const deOutro = assumir && atribuidoA && atribuidoA.uid !== eu.uid
  const pode =
    !deOutro ||
    (await pedirConfirmacao({
      titulo: 'Assumir a conversa de outro atendente?',
      tom: 'atencao',
      mensagem: `Esta conversa está com ${atribuidoA.nome}. Ao assumir, ela passa para você.`,
      detalhes: [
        { rotulo: 'Conversa', valor: nome || telefoneLegivel },
        { rotulo: 'Está com', valor: atribuidoA.nome },
      ],
      confirmar: 'Assumir mesmo assim',
      cancelar: 'Deixar com quem está',
    }))
  if (pode) await updateItem('wa_conversas', conversaId, { atribuidoA: assumir ? eu : null })
  return pode
}
