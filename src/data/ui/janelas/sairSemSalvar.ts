import { useNavigate } from 'react-router'
import { pedirConfirmacao } from './perguntas'

export const confirmarSaidaSemSalvar = (): Promise<boolean> =>
  pedirConfirmacao({
    titulo: 'Sair sem salvar?',
    mensagem: 'O que você mudou aqui ainda não foi salvo.',
    tom: 'atencao',
    confirmar: 'Sair sem salvar',
    cancelar: 'Voltar',
  })

/** Leva a outra tela, perguntando antes quando a ficha tem mudanças por salvar. */
export function useSaidaDaFicha(alterada: boolean): (rota: string) => Promise<void> {
  const navegar = useNavigate()
  return async rota => {
    if (!alterada || (await confirmarSaidaSemSalvar())) navegar(rota)
  }
}
