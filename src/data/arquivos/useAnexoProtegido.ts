/*
 * Gives a screen something to show for an attachment address. An unprotected address is returned
 * as it is; a protected one is downloaded and exposed through a temporary object URL, which lives
 * until the path changes, a retry starts or the component unmounts.
 */
import { useEffect, useReducer, useState } from 'react'
import { eCaminhoProtegido } from './nomes'
import { baixarArquivoProtegido } from './protegido'

export interface AnexoAberto {
  protegido: boolean
  /** O que a tela mostra: o próprio endereço, ou um temporário com os bytes já baixados. */
  src: string
  blob: Blob | null
  carregando: boolean
  erro: string
  tentar: () => void
}

interface Chegada {
  caminho: string
  tentativa: number
  src: string
  blob: Blob | null
  erro: string
}

const nada = () => {}

export function useAnexoProtegido(url: string): AnexoAberto {
  const caminho = eCaminhoProtegido(url)
  const [tentativa, tentar] = useReducer((n: number) => n + 1, 0)
  const [chegada, setChegada] = useState<Chegada | null>(null)

  useEffect(() => {
    if (!caminho) return
    // Cleanup turns this off, so a late download neither creates a URL that nobody would revoke
    // nor replaces a newer result.
    let vale = true
    let src = ''
    baixarArquivoProtegido(caminho).then(
      blob => {
        if (!vale) return
        src = URL.createObjectURL(blob)
        setChegada({ caminho, tentativa, src, blob, erro: '' })
      },
      (falha: unknown) => {
        const erro = (falha instanceof Error && falha.message) || 'Não consegui abrir o documento.'
        if (vale) setChegada({ caminho, tentativa, src: '', blob: null, erro })
      },
    )
    return () => {
      vale = false
      if (src) URL.revokeObjectURL(src)
    }
  }, [caminho, tentativa])

  if (!caminho) return { protegido: false, src: url, blob: null, carregando: false, erro: '', tentar: nada }
  // After a new path or a retry, the stored arrival is still the old one and its URL is being
  // revoked. Comparing both fields shows loading at once, without resetting the state.
  const chegou = chegada?.caminho === caminho && chegada.tentativa === tentativa
  const { src, blob, erro } = chegou ? chegada : { src: '', blob: null, erro: '' }
  return { protegido: true, src, blob, carregando: !src && !erro, erro, tentar }
}
