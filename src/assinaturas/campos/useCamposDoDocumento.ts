import { useRef, useState } from 'react'
import type { CampoDeAssinatura } from '../tipos'

/** Os campos de um documento do envio, com o que se desfaz; os dos outros documentos ficam como estão. */
export function useCamposDoDocumento(
  todos: readonly CampoDeAssinatura[],
  documentoId: string,
  aoMudar: (campos: CampoDeAssinatura[]) => void,
) {
  const [anteriores, setAnteriores] = useState<CampoDeAssinatura[][]>([])
  const emMudanca = useRef<string | null>(null)
  const campos = todos.filter(campo => campo.documentoId === documentoId)
  const gravar = (novos: readonly CampoDeAssinatura[]) =>
    aoMudar([...todos.filter(campo => campo.documentoId !== documentoId), ...novos])
  const trocar = (novos: readonly CampoDeAssinatura[]) => {
    setAnteriores(lista => [...lista, campos])
    gravar(novos)
  }
  const acabarMudanca = () => {
    emMudanca.current = null
  }

  return {
    campos,
    juntar(novos: readonly CampoDeAssinatura[]) {
      acabarMudanca()
      if (novos.length) trocar([...campos, ...novos])
    },
    /** Os passos de um arrasto são um só para quem desfaz, até `acabarMudanca`. */
    mudar(id: string, mudanca: (campo: CampoDeAssinatura) => CampoDeAssinatura) {
      const novos = campos.map(campo => (campo.id === id ? mudanca(campo) : campo))
      if (emMudanca.current === id) gravar(novos)
      else trocar(novos)
      emMudanca.current = id
    },
    acabarMudanca,
    apagar(id: string) {
      acabarMudanca()
      trocar(campos.filter(campo => campo.id !== id))
    },
    desfazer: anteriores.length
      ? () => {
          acabarMudanca()
          gravar(anteriores.at(-1)!)
          setAnteriores(anteriores.slice(0, -1))
        }
      : null,
  }
}
