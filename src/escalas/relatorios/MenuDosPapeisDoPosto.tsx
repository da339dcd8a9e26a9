/*
 * Offers the print menu of one post for one month, pairing each sheet with the id it prints and
 * handing that pair and the month to the print hook on click.
 */
import { Printer } from 'lucide-react'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import type { Posto } from '../tipos'
import { useImpressaoDaEscala } from './useImpressaoDaEscala'

export function MenuDosPapeisDoPosto({ posto, mes }: { posto: Pick<Posto, 'id' | 'clienteId'>; mes: Mes }) {
  const imprimir = useImpressaoDaEscala()
  const papeis = [
    { tipo: 'posto', alvoId: posto.id, rotulo: 'Quadro do posto' },
    { tipo: 'diarias', alvoId: posto.id, rotulo: 'Diárias do posto' },
    { tipo: 'cliente', alvoId: posto.clienteId, rotulo: 'Escala do cliente' },
  ] as const
  // A post with an empty clienteId loses the client entry here, so nothing is ever printed without
  // a target id.
  const itens = papeis
    .filter(({ alvoId }) => alvoId)
    .map(({ rotulo, ...alvo }) => ({
      id: alvo.tipo,
      rotulo,
      descricao: mesBr(mes),
      aoClicar: () => imprimir(alvo, mes),
    }))
  return <MenuDeAcoes rotulo="Imprimir" icone={<Printer aria-hidden size={16} />} itens={itens} />
}
