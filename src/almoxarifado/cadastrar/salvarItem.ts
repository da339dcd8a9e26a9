import { enviarFotoDoItem } from '@/data/arquivos/envios'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { DadosDoItem } from './formularioDoItem'

/** Com a imagem, ainda não foi enviada, e o endereço é o da prévia neste aparelho. */
export interface FotoDoItem {
  url: string
  imagem?: Blob
}

/** O item como está guardado, e como este formulário o gravaria sem mudar nada. */
export interface ItemGuardado {
  id: string
  como: DadosDoItem & { fotos: string[] }
}

interface Pedido {
  guardado: ItemGuardado | null
  dados: DadosDoItem
  fotos: readonly FotoDoItem[]
  aoAndar: (passo: string) => void
  /** A cada passo que deu certo: quem tenta de novo parte daqui. */
  aoGuardar: (guardado: ItemGuardado, fotos: readonly FotoDoItem[]) => void
}

const enderecos = (fotos: readonly FotoDoItem[]): string[] =>
  fotos.filter(({ imagem }) => !imagem).map(({ url }) => url)

const GRAVANDO = 'Gravando o cadastro…'

/** Grava o item e as fotos novas dele, na ordem do formulário. */
export async function salvarItem({ guardado, dados, fotos, aoAndar, aoGuardar }: Pedido): Promise<string> {
  let item = guardado
  let lista = fotos
  if (!item) {
    aoAndar(GRAVANDO)
    const como = { ...dados, fotos: enderecos(lista) }
    item = { id: await addItem('almox_itens', { ...como, ativo: true }), como }
    aoGuardar(item, lista)
  }
  const novas = fotos.filter(({ imagem }) => imagem)
  for (const [i, foto] of novas.entries()) {
    aoAndar(`Enviando a foto ${i + 1} de ${novas.length}…`)
    const url = await enviarFotoDoItem(item.id, foto.imagem!)
    lista = lista.map(outra => (outra === foto ? { url } : outra))
    aoGuardar(item, lista)
  }
  if (guardado || novas.length) {
    aoAndar(GRAVANDO)
    const como = { ...dados, fotos: enderecos(lista) }
    await gravarEdicao('almox_itens', item.id, item.como, como)
    aoGuardar({ id: item.id, como }, lista)
  }
  return item.id
}
