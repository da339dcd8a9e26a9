import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, deleteItem, setItem } from '@/data/gravacao/itens'
import { normalizarLayout } from '@/data/papel/desenho'
import { LAYOUT_GERAL } from '@/data/papel/layouts'
import type { Autor, CopiaDeTrabalho } from './tipos'

const LAYOUTS = 'layouts_documentos'

/** Grava o layout e a versão dele. Devolve o motivo quando só a versão não entrou: o layout já vale assim mesmo. */
export async function salvarLayout(papel: string, copia: CopiaDeTrabalho, autor: Autor): Promise<unknown> {
  const geral = papel === LAYOUT_GERAL
  const { modo } = copia
  const layout = modo === 'proprio' || geral ? normalizarLayout(copia.layout) : null
  if (modo === 'proprio' && !layout) throw new Error('o layout não passou na conferência — recarregue a página')
  const semRegistro = geral ? !layout : modo === 'geral'
  const campos = { modo: modo === 'sistema' ? 'sistema' : 'proprio', layout, atualizadoPor: autor.nome }
  // Juntas na fila: sem rede, a que esperasse pela outra se perderia.
  const [registro, versao] = await Promise.allSettled([
    semRegistro ? deleteItem(LAYOUTS, papel) : setItem(LAYOUTS, papel, campos),
    addItem(`${LAYOUTS}_historico`, {
      relatorio: papel,
      modo,
      layout,
      porUid: autor.uid,
      porNome: autor.nome,
      porEmail: autor.email,
      em: agoraEmISO(),
    }),
  ])
  if (registro.status === 'rejected') throw registro.reason
  return versao.status === 'rejected' ? versao.reason : null
}
