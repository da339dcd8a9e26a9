import { useSyncExternalStore } from 'react'
import { useAuth } from '@/sessao/contexto'

export interface PorMandar {
  texto: string
  /** É só para a equipe. */
  nota: boolean
}

const NADA: PorMandar = { texto: '', nota: false }
const escritos = new Map<string, PorMandar>()
const ouvintes = new Set<() => void>()

const ouvir = (avisar: () => void) => {
  ouvintes.add(avisar)
  return () => void ouvintes.delete(avisar)
}

/** Fica o que se escreveu enquanto a mensagem saía; e, se era uma nota, não passa a ser para o contato. */
export function depoisDeMandar({ texto, nota }: PorMandar, mandado: string): PorMandar {
  const resto = texto.startsWith(mandado) ? texto.slice(mandado.length).trimStart() : texto
  return resto ? { texto: resto, nota } : NADA
}

/** O que se escreveu numa conversa e ainda não saiu: quem passa a outra e volta encontra-o como o deixou. */
export function usePorMandar(conversa: string) {
  const { orgId, uid } = useAuth()
  const lugar = `${orgId}/${uid}/${conversa}`
  const ler = () => escritos.get(lugar) ?? NADA
  const atual = useSyncExternalStore(ouvir, ler)
  function guardar(novo: PorMandar) {
    if (novo.texto || novo.nota) escritos.set(lugar, novo)
    else escritos.delete(lugar)
    for (const avisar of ouvintes) avisar()
  }
  return {
    ...atual,
    setTexto: (texto: string) => guardar({ ...ler(), texto }),
    setNota: (nota: boolean) => guardar({ ...ler(), nota }),
    mandou: (texto: string) => guardar(depoisDeMandar(ler(), texto)),
  }
}
