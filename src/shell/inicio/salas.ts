import { type ComponentType, createContext, type LazyExoticComponent, lazy, useContext } from 'react'

export type Tela = LazyExoticComponent<ComponentType>

/** O que as salas entregam à casca: só `src/telas.ts` conhece todas. */
export interface Salas {
  /** As telas de "/app/", pela chave. */
  telas: Readonly<Record<string, Tela>>
  /** Os lugares que uma sala ocupa fora de "/app/": o portal, o relógio, o console. Sem ela, estão em construção. */
  lugares: Partial<Lugares>
}

export interface Lugares {
  portal: LazyExoticComponent<ComponentType<{ orgId: string }>>
  relogio: Tela
  relogioDeEventos: Tela
  parear: Tela
  meuEspelho: Tela
  painel: Tela
  console: Tela
  contador: Tela
}

export const ContextoDasSalas = createContext<Salas>({ telas: {}, lugares: {} })
export const useSalas = (): Salas => useContext(ContextoDasSalas)

/** Uma tela que só é baixada quando alguém a abre. */
export const tela = <M, N extends keyof M>(carregar: () => Promise<M>, nome: N) =>
  lazy(async () => ({ default: (await carregar())[nome] as ComponentType }))
