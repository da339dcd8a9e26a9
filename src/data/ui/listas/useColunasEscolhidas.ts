/*
 * Keeps which optional columns of a list are hidden, in state and in localStorage under a key per
 * list. The stored choice is read when the hook mounts; after that each change goes to the state
 * and to the storage, and `filtrar` applies the state to the columns.
 */
import { type ReactNode, useState } from 'react'

export interface ColunaOpcional {
  key: string
  header: ReactNode
  dica?: string
  ocultaPorPadrao?: boolean
}

/**
 * With nothing stored, parsing '' throws and ends in null, which means the default. A stored [] is
 * a real choice: no column hidden.
 */
function lerEscolha(lugar: string): string[] | null {
  try {
    const guardada: unknown = JSON.parse(localStorage.getItem(lugar) ?? '')
    return Array.isArray(guardada) ? guardada : null
  } catch {
    return null
  }
}

/** Guardam-se as escondidas: a coluna que a lista ganhar depois já aparece. */
export function useColunasEscolhidas(chave: string, opcionais: readonly ColunaOpcional[]) {
  const lugar = `colunas:${chave}`
  const padrao = opcionais.flatMap(({ key, ocultaPorPadrao }) => (ocultaPorPadrao ? key : []))
  const [escondidas, setEscondidas] = useState<ReadonlySet<string>>(() => new Set(lerEscolha(lugar) ?? padrao))

  function esconder(keys: string[]) {
    setEscondidas(new Set(keys))
    try {
      localStorage.setItem(lugar, JSON.stringify(keys))
    } catch {
      // Sem armazenamento, a escolha dura enquanto a tela está aberta.
    }
  }

  return {
    opcionais,
    escondidas,
    alternar: (key: string) =>
      esconder(escondidas.has(key) ? [...escondidas].filter(outra => outra !== key) : [...escondidas, key]),
    // This stores today's default as a choice, so a later change to `ocultaPorPadrao` won't reach
    // whoever restored it.
    restaurar: () => esconder(padrao),
    filtrar: <C extends { key: string }>(colunas: readonly C[]): C[] =>
      colunas.filter(({ key }) => !escondidas.has(key)),
  }
}

export type EscolhaDeColunas = ReturnType<typeof useColunasEscolhidas>
