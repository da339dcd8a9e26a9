import { createContext } from 'react'

/** O nível dos títulos daqui para dentro: 3 sob o título de uma página, 4 sob o de uma janela. Quem lê a tela navega por eles. */
export const NivelDosTitulos = createContext(3)
