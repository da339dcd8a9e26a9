import { useEffect, useSyncExternalStore } from 'react'
import { identidadePadrao } from '../identidade/identidade'

let registro = ''
const ouvintes = new Set<() => void>()

function mudar(nome: string): void {
  registro = nome
  for (const avisar of ouvintes) avisar()
}

const ouvir = (avisar: () => void) => {
  ouvintes.add(avisar)
  return () => void ouvintes.delete(avisar)
}

/** Põe na aba do navegador o nome do registro aberto: quem trabalha com várias abas as distingue. */
export function useNomeNaAba(nome: string): void {
  useEffect(() => {
    mudar(nome)
    return () => mudar('')
  }, [nome])
}

export function useTituloDaAba(titulo: string, casa: string = identidadePadrao.nomeExibicao): void {
  const aberto = useSyncExternalStore(ouvir, () => registro)
  useEffect(() => {
    document.title = [aberto, titulo, casa].filter(Boolean).join(' · ')
  }, [aberto, titulo, casa])
}
