/*
 * Keeps named filter views on the device under a key built from environment and uid, writing each
 * change to storage before the React state follows.
 */
import { useState } from 'react'
import { useAmbiente } from '@/data/leituras/ganchos'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'

export interface VisaoDaCentral {
  nome: string
  /** Os filtros, como vão no endereço. */
  filtros: string
}

/**
 * A missing entry reads as an empty list; broken JSON, or JSON that isn't a list, throws inside
 * the try and ends up empty too.
 */
function lerVisoes(chave: string): VisaoDaCentral[] {
  try {
    const guardadas: VisaoDaCentral[] = JSON.parse(lerDoAparelho(chave) ?? '[]')
    return guardadas.filter(visao => typeof visao?.nome === 'string' && typeof visao.filtros === 'string')
  } catch {
    return []
  }
}

export function useVisoes(uid: string) {
  const chave = `faturamento:visoes:${useAmbiente()}:${uid}`
  const [visoes, setVisoes] = useState(() => lerVisoes(chave))
  // Rereads storage rather than the state, so views saved elsewhere under this key aren't lost. A
  // replaced view moves to the end of the list.
  function trocar(nome: string, ...nova: VisaoDaCentral[]) {
    const novas = [...lerVisoes(chave).filter(visao => visao.nome !== nome), ...nova]
    guardarNoAparelho(chave, JSON.stringify(novas))
    setVisoes(novas)
  }
  return {
    visoes,
    apagar: (nome: string) => trocar(nome),
    /** Com um nome que já existe, substitui a visão. */
    salvar(visao: VisaoDaCentral): boolean {
      if (visao.nome) trocar(visao.nome, visao)
      return !!visao.nome
    },
  }
}
