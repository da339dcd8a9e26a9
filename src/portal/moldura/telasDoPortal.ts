import type { FunctionComponent } from 'react'
import { tela } from '@/shell/inicio/salas'

export interface PropsDaTela {
  /** Pergunta se a pessoa quer mesmo sair do portal. */
  pedirSaida: () => void
}

/** O que cada endereço abre, pelo primeiro pedaço do caminho; "" é o início. */
export const TELAS_DO_PORTAL: Readonly<Record<string, FunctionComponent<PropsDaTela>>> = {
  mais: tela(() => import('./TelaMais'), 'TelaMais'),
  busca: tela(() => import('./TelaBuscar'), 'TelaBuscar'),
}
