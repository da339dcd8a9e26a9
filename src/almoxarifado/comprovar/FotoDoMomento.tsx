/*
 * Shows a link that fetches a protected photo on request and then puts the image in its place.
 * Three pieces of state drive the four possible views, and a failure offers another attempt
 * through the same function.
 */
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { abrirFotoProtegida } from './confirmacaoNoPapel'

export interface PropsDaFotoDoMomento {
  caminho: string
  alt: string
  className?: string
}

/**
 * A message containing "permiss", in upper or lower case, becomes the access sentence. Other
 * messages are shown as they are, and an empty one or a thrown non-Error gets the general
 * sentence.
 */
const fraseDaFalha = (erro: unknown): string => {
  const frase = erro instanceof Error ? erro.message : ''
  return /permiss/i.test(frase) ? 'Seu acesso não abre esta foto.' : frase || 'Não consegui abrir a foto.'
}

/** A foto de quem recebeu ou devolveu; só se busca quando alguém a pede. */
export function FotoDoMomento({ caminho, alt, className }: PropsDaFotoDoMomento) {
  const [foto, setFoto] = useState('')
  const [abrindo, setAbrindo] = useState(false)
  const [erro, setErro] = useState('')

  async function abrir() {
    setAbrindo(true)
    setErro('')
    try {
      setFoto(await abrirFotoProtegida(caminho))
    } catch (falha) {
      setErro(fraseDaFalha(falha))
    } finally {
      // Runs after failure too; otherwise the loading text would hide the error and its retry
      // button.
      setAbrindo(false)
    }
  }

  // The order matters: a loaded photo wins, and loading comes before the error.
  if (foto) return <img src={foto} alt={alt} className={juntarClasses('max-h-72 rounded-md', className)} />
  if (abrindo) return <span className="text-sm text-slate-600">Abrindo a foto…</span>
  if (erro)
    return (
      <span role="alert" className="flex flex-wrap items-center gap-2 text-sm text-slate-700">
        {erro}
        <Botao variante="fantasma" onClick={abrir}>
          Tentar de novo
        </Botao>
      </span>
    )
  return (
    <button type="button" className="text-sm font-medium text-marca-700 underline" onClick={abrir}>
      Ver a foto do momento
    </button>
  )
}
