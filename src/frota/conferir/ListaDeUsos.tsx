/*
 * Lists the uses of a period as expandable rows, holding which one is open and passing the row
 * actions straight through.
 */
import { useState } from 'react'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { ResumoDoUso } from '../usos/resumo'
import { type GestosDoUso, LinhaDoUso } from './LinhaDoUso'

interface Props extends GestosDoUso {
  resumos: readonly ResumoDoUso[]
  comPlaca?: boolean
}

/** Um aberto de cada vez. */
export function ListaDeUsos({ resumos, ...resto }: Props) {
  // Holds the id of the open use, with the empty string for none; pressing the open row again
  // clears it.
  const [aberto, setAberto] = useState('')
  return (
    <ListaLonga itens={resumos} idDe={({ uso }) => uso.id} className="flex flex-col gap-2 pb-2">
      {resumo => (
        <LinhaDoUso
          resumo={resumo}
          aberta={aberto === resumo.uso.id}
          aoAbrir={() => setAberto(aberto === resumo.uso.id ? '' : resumo.uso.id)}
          {...resto}
        />
      )}
    </ListaLonga>
  )
}
