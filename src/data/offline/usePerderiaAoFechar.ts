import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useSyncExternalStore } from 'react'
import { ouvirEspera } from './porEnviar'

const perderiaAoFechar = () => nuvemAtual().perderiaAoFechar

/** O aparelho não quis guardar o que espera (janela privada, disco cheio): só existe nesta página. */
export const usePerderiaAoFechar = (): boolean => useSyncExternalStore(ouvirEspera, perderiaAoFechar)
