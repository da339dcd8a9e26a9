/*
 * Builds the actions menu of a proposal: view, present, duplicate, delete. Viewing and presenting
 * use whichever version comoSeAceitou returns, while the sent copy is rebuilt from what was stored
 * with the proposal. Conditions on guardada and papelEnviado decide which entries appear.
 */
import { abrirPapel } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { apresentarProposta } from '../../aceite/apresentarProposta'
import { montarDocumentoDaProposta } from '../documentoDaProposta'
import { lerPapelEnviado } from '../papelEnviado'
import type { Proposta } from '../tipos'
import { comoSeAceitou, type PropostaMontada } from './useFontesDaProposta'

interface Props {
  guardada: Proposta | null
  montada: PropostaMontada
  aoDuplicar: () => void
  /** Nulo para quem não pode. */
  aoExcluir: (() => void) | null
}

export function MenuDaProposta({ guardada, montada, aoDuplicar, aoExcluir }: Props) {
  const notify = useToast()
  // Returns montada itself when there is no accepted version to show; the description below relies
  // on that identity, so a copy would change the text.
  const mostrada = comoSeAceitou(guardada, montada)
  const { dados, marca, preco } = mostrada

  function imprimir(html: string) {
    // A returned message means the paper did not open, and it is shown as an error.
    const recado = abrirPapel(html, 'a proposta')
    if (recado) notify(recado, 'error')
  }

  // Uses the stored data, result and brand, so later edits do not show. Only the logo comes from
  // the current brand.
  function verOEnviado() {
    const lido = lerPapelEnviado(guardada?.papelEnviado)
    if (!lido || !guardada?.papelEnviado) notify('O que foi enviado nesta proposta não pôde ser lido.', 'error')
    else
      imprimir(
        montarDocumentoDaProposta(lido.d, lido.r, { ...guardada.papelEnviado.marca, logoDataUrl: marca.logoDataUrl }),
      )
  }

  // Deleting needs a saved proposal, never sent, and a user who may do it. Conditions that fail
  // leave false in the list, removed before rendering.
  const acoes: (AcaoDoMenu | false)[] = [
    {
      id: 'documento',
      rotulo: 'Ver o documento',
      descricao: mostrada === montada ? 'Como sairia agora.' : 'O que o cliente aceitou.',
      aoClicar: () => imprimir(montarDocumentoDaProposta(dados, preco.resultado, marca)),
    },
    {
      id: 'apresentacao',
      rotulo: 'Abrir a apresentação',
      descricao: 'Em tela cheia, para mostrar ao cliente.',
      aoClicar: () => void apresentarProposta(mostrada, notify),
    },
    !!guardada?.papelEnviado && { id: 'enviado', rotulo: 'Ver o que foi enviado', aoClicar: verOEnviado },
    !!guardada && { id: 'duplicar', rotulo: 'Duplicar', aoClicar: aoDuplicar },
    !!guardada &&
      !guardada.papelEnviado &&
      aoExcluir !== null && { id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: aoExcluir },
  ]

  return <MenuDeAcoes rotulo="Ações" alinhar="direita" itens={acoes.filter(acao => !!acao)} />
}
