import { useState } from 'react'

/** Quem não viu uma folha tem de abrir o arquivo dela antes de dizer que leu tudo. */
export function useFolhasQueNaoApareceram() {
  /** De que arquivo é cada uma. */
  const [folhas, setFolhas] = useState<ReadonlyMap<string, string>>(new Map())
  const [arquivosAbertos, setArquivosAbertos] = useState<ReadonlySet<string>>(new Set())
  return {
    faltaLer: [...folhas.values()].some(documentoId => !arquivosAbertos.has(documentoId)),
    aoDesenharPagina(documentoId: string, pagina: number, inteira: boolean) {
      const folha = `${documentoId}:${pagina}`
      setFolhas(antes => {
        if (antes.has(folha) !== inteira) return antes
        const depois = new Map(antes)
        if (inteira) depois.delete(folha)
        else depois.set(folha, documentoId)
        return depois
      })
    },
    aoAbrirArquivo: (documentoId: string) => setArquivosAbertos(antes => new Set(antes).add(documentoId)),
  }
}
