import { useLocation } from 'react-router'
import { telaDoSistema, telasDoMenu } from '@/sessao/permissoes/registro'
import type { PapelBase } from '@/sessao/tipos'

export const TELA_DE_ABERTURA = 'dashboard'

const chaveDoCaminho = (caminho: string): string => caminho.split('/')[2] || TELA_DE_ABERTURA
/** Uma tela pode ter um nome para a equipe e outro para o cliente. */
export function tituloDaTela(key: string, role: PapelBase | null = null): string {
  const desta = telasDoMenu.get(key)?.find(({ roles }) => roles.includes(role ?? 'Admin'))
  return (desta ?? telaDoSistema(key))?.rotulo ?? key.replaceAll('-', ' ')
}

export const useChaveDaTela = (): string => chaveDoCaminho(useLocation().pathname)
