import type { ReactNode } from 'react'
import { type Tela, tela } from './salas'

// Fora do primeiro pacote: quem ainda vai entrar não espera por elas.
export const Escritorio = tela(() => import('../casca/EntradaDoApp'), 'EntradaDoApp')
export const CascaDoQuiosque: Tela<{ children: ReactNode }> = tela(() => import('./CascaDoQuiosque'), 'CascaDoQuiosque')
export const CorDoSistema = tela(() => import('../identidade/CorDoSistema'), 'CorDoSistema')
