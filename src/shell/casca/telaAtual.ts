import { useLocation } from 'react-router'
import { telaDoSistema } from '@/sessao/permissoes/registro'

export const TELA_DE_ABERTURA = 'dashboard'

const chaveDoCaminho = (caminho: string): string => caminho.split('/')[2] || TELA_DE_ABERTURA
export const tituloDaTela = (key: string): string => telaDoSistema(key)?.label ?? key.replaceAll('-', ' ')

export const useChaveDaTela = (): string => chaveDoCaminho(useLocation().pathname)
