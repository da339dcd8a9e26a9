import { useEffect, useRef, useState } from 'react'
import { usePortal } from '../moldura/contexto'
import { falhaDoPortal } from '../moldura/falhaDoPortal'

export interface Carregado<T> {
  dado: T | null
  pronto: boolean
  erro: string
  recarregar: () => void
  /** O que está na tela já não vale: se não der para ler o novo, diz-se. */
  lerOGravado: () => void
}

/**
 * Um registro só, lido uma vez para cada chave, e de novo quando a rede volta. O que já está na tela fica nela se a nova
 * leitura falhar: com ele iria embora o que a pessoa escrevia.
 */
export function useCarregar<T>(carregar: () => Promise<T | null>, chave: string): Carregado<T> {
  const { rede } = usePortal()
  const [vez, setVez] = useState(0)
  const lida = useRef<string | null>(null)
  const [estado, setEstado] = useState<Pick<Carregado<T>, 'dado' | 'pronto' | 'erro'>>({
    dado: null,
    pronto: false,
    erro: '',
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: quem carrega é outro a cada desenho; a chave é que o diz.
  useEffect(() => {
    let naTela = true
    setEstado(antes => ({ ...antes, erro: '' }))
    carregar()
      .then(dado => {
        if (!naTela) return
        lida.current = chave
        setEstado({ dado, pronto: true, erro: '' })
      })
      .catch(falha => {
        console.error('portal: o documento não abriu', falha)
        if (naTela && lida.current !== chave)
          setEstado({ dado: null, pronto: true, erro: falhaDoPortal(falha, 'abrir este documento') })
      })
    return () => {
      naTela = false
    }
  }, [chave, vez, rede])
  const recarregar = () => setVez(vez + 1)
  const lerOGravado = () => {
    lida.current = null
    recarregar()
  }
  return { ...estado, recarregar, lerOGravado }
}
