/*
 * Registers the first opening of a paper and gives the screen a way to send an answer. After a
 * saved answer it forgets the stored portal parts that depend on it and reads the paper again.
 */
import { useEffect, useState } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import { usePortal } from '../moldura/contexto'
import { falhaDoPortal, recusaDoPortal } from '../moldura/falhaDoPortal'
import type { ItemPublicado } from '../moldura/itemPublicado'
import type { Carregado } from './useCarregar'

interface Papel {
  id: string
  /**
   * Only its presence is tested, so its type is left open.
   */
  abertoEm?: unknown
}

/**
 * A 'failed-precondition' is worded by recusaDoPortal, as a refusal; other failures go through
 * falhaDoPortal.
 */
export const falhaDaResposta = (falha: unknown): string =>
  (classeDoErro(falha) === 'failed-precondition' ? recusaDoPortal : falhaDoPortal)(falha, 'enviar a sua resposta')

/** Marca que a pessoa abriu o papel, e grava o que ela responde. */
export function useRespostaAoPapel(
  colecao: ItemPublicado['colecao'],
  { dado: papel, recarregar, lerOGravado }: Pick<Carregado<Papel>, 'dado' | 'recarregar' | 'lerOGravado'>,
) {
  const { fonte, esquecer } = usePortal()
  const [gravando, setGravando] = useState(false)
  const [erro, setErro] = useState('')
  // Reduced to the id so that the effect depends on a string. Reading the same unopened paper
  // again gives a new object but the same id, and does not register the opening twice.
  const aAbrir = papel && !papel.abertoEm ? papel.id : null

  useEffect(() => {
    if (!aAbrir) return
    fonte
      .registrarAbertura(colecao, aAbrir)
      .then(() => esquecer('documentos', 'resumo'))
      .catch(falha => console.error('portal: a abertura não ficou registrada', falha))
  }, [aAbrir, colecao, fonte, esquecer])

  async function responder(gravar: () => Promise<void>) {
    setErro('')
    setGravando(true)
    try {
      await gravar()
      esquecer('documentos', 'ponto', 'resumo')
      // Unlike recarregar, this marks the paper on screen as outdated, so a failed read then shows
      // an error instead of the old unanswered paper.
      lerOGravado()
    } catch (falha) {
      setErro(falhaDaResposta(falha))
      // A empresa pode ter publicado outro papel no lugar deste.
      recarregar()
    }
    setGravando(false)
  }
  return { gravando, erro, responder }
}
