import { useToast } from '../ui/avisos/toasts'
import { abrirPapel } from './abrir'

/** Abre o papel e, se não deu, diz por quê. `janela` é a que se abriu no clique, antes de alguma espera. */
export function useImprimir() {
  const notificar = useToast()
  return (html: string, oQue = 'o relatório', janela?: Window | null): void => {
    const erro = abrirPapel(html, oQue, janela)
    if (erro) notificar(erro, 'error')
  }
}
